/*
 * Passes a match's result to the one mode that its type names, and finds the match of a mode for a
 * player who takes part in it.
 */
#include "server/services/Modes.h"

#include "server/Player.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"

namespace server {

void CountForModes(Player& player, const MatchResult& result) {
  if (result.type == GameType::CentralCircuit) CountForCentralCircuit(player, result);
  if (result.type == GameType::DailyChallenge) CountForDailyChallenge(player, result);
  if (result.type == GameType::Journey) CountForJourney(player, result);
  if (result.type == GameType::PvpChallenge) CountForPvpChallenge(player, result);
}

const match::Match* MatchOf(const Player& player, GameType type) {
  const match::Match* match = player.GetHall().MatchOf(player);
  const bool isIt = match && match->GetPlan().type == type;
  // Someone who merely watches gets null, as if he had no match, so the modes don't take it for
  // his own.
  return isIt && match->Find(player) != PlayerId::Spectator ? match : nullptr;
}

const Service modes{DataFile{"modes.json"}, ChosenBy{"GetScenarioDataResponse", "ScenarioID"}};

}  // namespace server
