#include "server/Modes.h"

#include "server/Service.h"

namespace server {

void CountForModes(Player& player, const MatchResult& result) {
  if (result.type == GameType::CentralCircuit) CountForCentralCircuit(player, result);
  if (result.type == GameType::DailyChallenge) CountForDailyChallenge(player, result);
  if (result.type == GameType::Journey) CountForJourney(player, result);
  if (result.type == GameType::PvpChallenge) CountForPvpChallenge(player, result);
}

const Service modes{DataFile{"modes.json"}, ChosenBy{"GetScenarioDataResponse", "ScenarioID"}};

}  // namespace server
