#pragma once

#include <cstdint>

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
