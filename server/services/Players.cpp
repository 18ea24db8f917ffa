#include "server/Service.h"

namespace server {
const Service players{DataFile{"player.json"}, ChosenBy{"GetPlayerStatsResponse", "PlayerId"},
                      ChosenBy{"PlayerBalanceResponse", "Currency"},
                      ChosenBy{"SubmitCreatorCodeResponse", "Code"}};
}  // namespace server
