#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Math.h"

struct PackStyleInfo {
  int32_t JourneyLocationId = 0;
  std::string PackAssetKey;  ///< the keys of the pack's art and of its title begin with it
  Color LocTagColor;
  Color LocTagOutlineColor;
  Color CardCounterColor;
};

/// How the research packs of each place on the journey look.
struct CardPackStyles {
  std::vector<PackStyleInfo> packStyles;

  /// Null when the place has none.
  const PackStyleInfo* GetStyle(uint32_t journeyLocationId) const;
  void CopyStyles(const std::vector<PackStyleInfo>& styles) { packStyles = styles; }
};
