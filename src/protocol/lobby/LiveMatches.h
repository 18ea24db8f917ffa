#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "protocol/Command.h"
#include "protocol/lobby/MatchInfo.h"

/// The matches that can be watched right now.
struct LobbyUpdateRequest : ICommand {};
struct LobbyUpdateResponse : ICommand {
  std::vector<MatchInfo> match_info_list;
  std::unordered_map<uint64_t, std::string> IdsToNames;  ///< of the players in these matches
};
