#pragma once

#include <cstdint>
#include <string>

#include "protocol/lobby/GameModes.h"

enum class PlayerVisibility : int32_t { PlayerOffline, PlayerOnline, PlayerInvisible, MAXVIS };

/// The match that a player is in.
struct PlayerPresenceMatchInfo {
  std::string Id;  ///< empty: in none
  ::GameType GameType = ::GameType::Unknown;
  bool Spectating = false;  ///< watches, and doesn't play

  bool operator==(const PlayerPresenceMatchInfo&) const = default;
};

/// What a player is doing right now.
struct PlayerContactPresence {
  PlayerVisibility VisibilityId = PlayerVisibility::PlayerOffline;
  std::string Status;  ///< the text key of a status line of its own; mostly empty
  PlayerPresenceMatchInfo CurrentMatch;

  bool operator==(const PlayerContactPresence&) const = default;
};
