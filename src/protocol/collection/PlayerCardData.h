#pragma once

#include <cstdint>
#include <vector>

/// What a card's level has unlocked.
struct CardUnlocks {
  std::vector<int32_t> ShaderLevels;
  bool TapEmote = false;
  bool Missions = false;

  /// The highest, or 0.
  int32_t GetShaderLevel() const;
};

/// The player's copy of a card. The default one stands for a card that the player doesn't have.
struct PlayerCardData {
  uint32_t CardId = 0;
  bool Researched = false;  ///< discovered
  bool Activated = false;   ///< owned
  uint32_t Bytes = 0;       ///< collected for the next level
  uint32_t Level = 0;
  CardUnlocks Unlocks;
};
