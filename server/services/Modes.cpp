#include "server/Service.h"

namespace server {
const Service modes{DataFile{"modes.json"}, ChosenBy{"GetScenarioDataResponse", "ScenarioID"},
                    ChosenBy{"CentralCircuitStatusResponseV3", "Wins"}};
}  // namespace server
