#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "protocol/lobby/GameModes.h"

/// A match that is being played now, for those who look for one to watch.
struct MatchInfo {
  std::string id;
  std::vector<std::string> names;  ///< the players'
  std::vector<int32_t> ProIds;
  std::vector<int32_t> scores;
  int32_t spectator_count = 0;
  std::string map_name;
  std::string DisplayName;
  ::GameType GameType = ::GameType::Unknown;
  ::GameMode GameMode = ::GameMode::None;
  bool Ranked = false;
  int32_t ScenarioId = 0;

  int NumberOfPlayers() const { return int(names.size()); }
  bool WaitingForSecondPlayer() const { return names.size() == 1; }
};
