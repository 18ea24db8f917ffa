#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// What the player owns and pays with. Players know them as juice, credits, tavium, tokens and
/// omnibytes.
enum class Currency : int32_t {
  Unknown,
  Tavo,
  Premium,
  CardByte,  ///< of one card
  Activation,
  Token,
  WildByte,  ///< for any card
};

/// From its name on the wire, "Premium", or its number; `Unknown` for all else.
Currency ParseCurrency(std::string_view name);
/// Bytes have none: they belong to cards.
bool HasBalance(Currency currency);
/// The sprite "CurrencyPremium"; empty for what has no balance.
std::string IconOf(Currency currency);
