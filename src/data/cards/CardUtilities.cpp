/*
 * Finds a card class by its short name and the other way round, and lists the names under which an
 * ability's effect may be found. The list runs from the most particular name, for a skin, to the
 * most general, and whoever uses it should try it in that order. Nothing here checks that an
 * effect exists.
 */
#include "data/cards/CardUtilities.h"

#include "data/cards/AbilityFxFallbackSettings.h"
#include "engine/reflect/EnumName.h"

namespace {
constexpr std::string_view kClassPrefix = "CardClass";
constexpr std::string_view kAbilitySuffix = "Ability";
}  // namespace

std::string CardUtilities::GetNameFromCardClass(CardClass cardClass) {
  return ShortNameOf(cardClass);
}

// The prefix is put back before the search, so "Foo" is looked up as "CardClassFoo".
// `CardClassNil` is the answer when the lookup sets nothing.
CardClass CardUtilities::GetCardClassFromShortClassName(std::string_view className) {
  CardClass found = CardClassNil;
  EnumFromName(std::string(kClassPrefix).append(className), found);
  return found;
}

std::vector<std::string> CardUtilities::GetAbilityVFXFallbackList(
    const CardDbRecord& cardDbRecord, std::string_view abilityName, std::string_view triggerName,
    std::string_view cosmeticName, std::string_view cosmeticSetName,
    const AbilityFxFallbackSettings& fallbackSettings) {
  std::string_view ability = abilityName;
  // "BurnAbility" becomes "Burn", so the fallback settings must list abilities without the suffix
  // to be found below.
  if (ability.ends_with(kAbilitySuffix)) ability.remove_suffix(kAbilitySuffix.size());
  const auto redirect = fallbackSettings.GetRedirect(ability);
  const bool hasSkins = !fallbackSettings.ShouldIgnoreCosmeticPaths(ability);
  const std::string className = cardDbRecord.GetCanonicalClassName();

  std::vector<std::string> names;
  names.reserve(16);
  using Parts = std::initializer_list<std::string_view>;
  const auto add = [&](Parts parts) { names.push_back(fmt::format("{}", fmt::join(parts, "_"))); };
  const auto addRedirected = [&](Parts parts) {
    if (redirect.IsValid()) add(parts);
  };

  // With skin "Gold", ability "Burn" and trigger "OnPlay" this gives "Cosmetics/Gold_Burn_OnPlay",
  // "Cosmetics/Gold_Burn", the redirected name if there is one, and "Cosmetics/Gold".
  if (!cosmeticName.empty() && hasSkins) {
    const std::string skin = fmt::format("Cosmetics/{}", cosmeticName);
    add({skin, ability, triggerName});
    add({skin, ability});
    addRedirected({skin, redirect.RedirectTo});
    add({skin});
  }
  if (!cosmeticSetName.empty() && hasSkins) {
    const std::string set = fmt::format("Cosmetics/{}", cosmeticSetName);
    add({set, className, ability, triggerName});
    add({set, className, ability});
    addRedirected({set, className, redirect.RedirectTo, triggerName});
    add({set, className});
    addRedirected({set, redirect.RedirectTo});
    add({set});
  }
  add({cardDbRecord.canonical_name, ability, triggerName});
  add({cardDbRecord.canonical_name, ability});
  addRedirected({cardDbRecord.canonical_name, redirect.RedirectTo});
  add({cardDbRecord.canonical_name});
  add({className, ability, triggerName});
  add({className, ability});
  add({className});
  add({ability});
  // Here the redirected names come last, so anything made for the ability itself or its class is
  // preferred.
  addRedirected({className, redirect.RedirectTo});
  addRedirected({redirect.RedirectTo});
  return names;
}
