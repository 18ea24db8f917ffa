#pragma once

#include <string>

/// The player has done something for which a tutorial may be waiting.
struct TutorialCheckpoint {
  std::string Key;  ///< "OpenCurrentDeckBuilder"
};
