#pragma once

#include <map>

#include "engine/device/DateTime.h"
#include "protocol/players/PlayerContactPresence.h"

namespace server {

/// What the others are doing at the moment, as one player sees it. None of it is kept: after a
/// restart the people of the data are again where the data have them.
struct LifeOfOthers {
  DateTime nextMove;
  /// Of the people of the data who have moved since.
  std::map<uint32_t, PlayerContactPresence> presences;
  /// Who plays with the player himself or with a friend of his, and in which match.
  std::map<uint32_t, PlayerPresenceMatchInfo> partners;
  /// What he was last told of friends who play on this server themselves.
  std::map<uint32_t, PlayerContactPresence> told;
};

}  // namespace server
