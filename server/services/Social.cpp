#include "server/Service.h"

namespace server {
const Service social{DataFile{"social.json"},
                     ChosenBy{"GetTopLeaderboardResponse", "LeaderboardKey"},
                     ChosenBy{"GetPlayerRankAndScoreResponse", "LeaderboardKey"}};
}  // namespace server
