#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "protocol/collection/CardDbRecord.h"

struct AbilityFxFallbackSettings;

namespace CardUtilities {
/// "Duvo"
std::string GetNameFromCardClass(CardClass cardClass);
/// `CardClassNil` for any other text.
CardClass GetCardClassFromShortClassName(std::string_view className);

/// The names under which the effect of a card's ability may be found, the most special first: that
/// of the card's skin when this trigger fires; last that which all cards share.
std::vector<std::string> GetAbilityVFXFallbackList(
    const CardDbRecord& cardDbRecord, std::string_view abilityName, std::string_view triggerName,
    std::string_view cosmeticName, std::string_view cosmeticSetName,
    const AbilityFxFallbackSettings& fallbackSettings);
}  // namespace CardUtilities
