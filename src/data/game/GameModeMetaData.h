#pragma once

#include <string>

#include "protocol/lobby/GameModes.h"

/// How a game mode that the player can unlock presents itself.
struct GameModeMetaData {
  GameType Key = GameType::Unknown;
  std::string DisplayName;  ///< a text's key
  std::string LogoAssetKey;
  bool IsPVP = false;
  std::string Description;

  /// Empty for modes that everybody has.
  static const GameModeMetaData& Get(GameType gameType);
};
