#pragma once

#include <string>
#include <string_view>
#include <vector>

/// How the board finds an ability's effect when the ability has none of its own. Set by designers.
struct AbilityFxFallbackSettings {
  /// An ability that uses another one's effects.
  struct AbilityNameRedirect {
    std::string AbilityName;
    std::string RedirectTo;

    bool IsValid() const { return !RedirectTo.empty(); }
  };

  std::vector<AbilityNameRedirect> redirects;
  std::vector<std::string> ignoreCosmeticPaths;  ///< look the same whatever skin the card wears
  std::vector<std::string> noVFXForAbility;  ///< names at which the search ends, without an effect

  /// An invalid one when there is none.
  AbilityNameRedirect GetRedirect(std::string_view abilityName) const;
  bool ShouldIgnoreCosmeticPaths(std::string_view abilityName) const;
  bool NoVFXForFallback(std::string_view abilityName) const;
};
