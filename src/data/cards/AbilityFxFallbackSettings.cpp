/*
 * Searches the designers' lists from front to back for an exact, case-sensitive name, so an empty
 * list finds nothing.
 */
#include "data/cards/AbilityFxFallbackSettings.h"

#include "engine/reflect/Register.h"

using AbilityNameRedirect = AbilityFxFallbackSettings::AbilityNameRedirect;
BOOST_DESCRIBE_STRUCT(AbilityNameRedirect, (), (AbilityName, RedirectTo))
BOOST_DESCRIBE_STRUCT(AbilityFxFallbackSettings, (),
                      (redirects, ignoreCosmeticPaths, noVFXForAbility))
REGISTER_RECORD(AbilityNameRedirect);
REGISTER_RECORD(AbilityFxFallbackSettings);

namespace {
bool Holds(const std::vector<std::string>& names, std::string_view name) {
  return std::find(names.begin(), names.end(), name) != names.end();
}
}  // namespace

// The first entry with the name wins; a later duplicate has no effect. Without a match the result
// has an empty `RedirectTo`, which is what makes `IsValid` false. It is a copy, so it outlives
// changes to `redirects`.
AbilityNameRedirect AbilityFxFallbackSettings::GetRedirect(std::string_view abilityName) const {
  for (const AbilityNameRedirect& redirect : redirects) {
    if (redirect.AbilityName == abilityName) return redirect;
  }
  return {};
}

bool AbilityFxFallbackSettings::ShouldIgnoreCosmeticPaths(std::string_view abilityName) const {
  return Holds(ignoreCosmeticPaths, abilityName);
}

bool AbilityFxFallbackSettings::NoVFXForFallback(std::string_view abilityName) const {
  return Holds(noVFXForAbility, abilityName);
}
