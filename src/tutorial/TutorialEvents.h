#pragma once

#include <string>

/// The player has done something for which a tutorial may be waiting.
struct TutorialCheckpoint {
  std::string Key;  ///< "OpenCurrentDeckBuilder"
};

/// The server has said that the player is through with the tutorial; it may say so again.
struct TutorialCompleted {};
