/*
 * Holds the catalogue of game modes and the pair of commands around it.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/lobby/GameModeColors.h"
#include "protocol/lobby/GameModes.h"

/// A game mode as players see it.
struct GameModeDbRecord {
  GameMode id = GameMode::None;
  std::string name;
  std::string description;
  GameModeColors RankedColors;
  GameModeColors UnrankedColors;
};

struct GameModeDatabase {
  std::vector<GameModeDbRecord> game_modes;
};

struct MatchGameModesRequest : ICommand {};
// Without a value, `GameModeDb` says that there is no database, which differs from a database
// whose `game_modes` is empty.
struct MatchGameModesResponse : IImmediateCommand {
  std::optional<GameModeDatabase> GameModeDb;
};
