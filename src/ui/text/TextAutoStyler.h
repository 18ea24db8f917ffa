#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

enum class Currency : int32_t;
enum class RemoveCardReason : int32_t;

/// Makes rich texts of the plain ones in the catalogue: classes, levels and what cards can do get
/// their icons and colours. It also writes every price.
namespace TextAutoStyler {

struct FormattedCardDescription {
  std::string description;
  std::string unformattedDescription;
  /// What the terms in it mean, each once, in the glossary's order.
  std::vector<std::string> jargonTooltips;
};

/// "Hacks an Enemy" gets the icon and the look of hacking, and explains it in a tooltip.
FormattedCardDescription Format(std::string_view unformatted);
/// What a term means, such as "Hack: Turns an Enemy into an Ally" with markup; empty for all
/// others.
std::string GetJargonForTerm(std::string_view inTerm);

// What floats up from a card: an icon and a word such as "hacked".

std::string GetIconStyle(std::string_view status);
std::string GetStatusText(std::string_view status);
/// "ejected"; empty when leaving needs no word.
std::string GetRemoveReasonText(RemoveCardReason reason);

// Prices in the look of their currency. Nothing to pay may have a text of its own, like "FREE".

std::string FormatCost(std::string_view inText, Currency inCurrency);
std::string FormatCost(uint32_t inCost, Currency inCurrency, std::string_view inNoCostText = {});
/// `inSuffix` names a variant of the look: "Disabled" for what can't be paid.
std::string FormatCostWithSuffix(std::string_view inText, Currency inCurrency,
                                 std::string_view inSuffix);
std::string FormatCostWithSuffix(uint32_t inCost, Currency inCurrency, std::string_view inSuffix,
                                 std::string_view inNoCostText = {});

}  // namespace TextAutoStyler
