#pragma once

#include <cstdint>
#include <vector>

#include "engine/Math.h"

/// The colours of a game mode, each as red, green and blue up to 255.
struct GameModeColors {
  std::vector<uint32_t> ModeTextColor;
  std::vector<uint32_t> ModeBGColor;

  Color GetModeTextColor() const;
  Color GetModeBGColor() const;
};
