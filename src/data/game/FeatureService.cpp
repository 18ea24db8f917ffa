/*
 * Keeps the server's on/off levers and answers whether one is on. A startup request brings them
 * and `OnLevers` stores them; before that and after `Unload`, `FeatureEnabled` says no. The unlock
 * names of game types are a separate static lookup that reads no lever.
 */
#include "data/game/FeatureService.h"

#include "engine/Log.h"

REGISTER_DATABASE_SERVICE(FeatureService);

std::string FeatureService::GetFeatureNameForGameType(GameType type) {
  switch (type) {
    case GameType::Ranked:
      return FeatureUnlockKeyRanked;
    case GameType::DailyChallenge:
      return FeatureUnlockKeyDailyScenario;
    case GameType::TeamBuilder:
      return FeatureUnlockKeyTeamBuilder;
    case GameType::DivudaRun:
      return FeatureUnlockKeyTheGauntlet;
    case GameType::CentralCircuit:
      return FeatureUnlockKeyCentralCircuit;
    case GameType::PvpChallenge:
      return FeatureUnlockKeyPvpChallenge;
    default:
      return "";
  }
}

bool FeatureService::FeatureEnabled(const std::string& leverName) const {
  if (!_levers) return false;
  const auto lever = _levers->find(leverName);
  return lever != _levers->end() && lever->second;
}

void FeatureService::OnLevers(const GetFeatureLeversResponse& response) {
  // A failure leaves the levers as they were and skips `ExecuteLoad`, so a service that never had
  // any stays unloaded.
  if (response.Result != GetFeatureLeversResultSuccess) {
    return LogError("[FeatureLeverService] Updating FeatureLevers failed, error={}",
                    response.Error);
  }
  Receive(_levers, response.Levers);
  ExecuteLoad();
}

void FeatureService::Unload() {
  // Emptying the optional, not just the map, is what makes `IsLoaded` false again.
  _levers.reset();
  DatabaseService::Unload();
}
