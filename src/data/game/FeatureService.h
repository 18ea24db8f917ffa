#pragma once

#include <map>
#include <optional>
#include <string>

#include "data/DatabaseService.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/players/FeatureCommands.h"

/// The levers that the code asks for.
struct FeatureLevers {
  /// A player card opens the whole profile, not the small one.
  static constexpr const char* FullDetailProfile = "FullDetailProfile";
};

/// What the server has switched on for everybody. A lever that it doesn't name is off. Views ask
/// when they are built; nothing tells them of a change.
class FeatureService : public DatabaseService {
 public:
  // What a player unlocks, as `PlayerInfoService` has it. Levers are another matter.
  static constexpr const char* FeatureUnlockKeyDailyScenario = "DailyChallenge";
  static constexpr const char* FeatureUnlockKeyTeamBuilder = "TeamBuilder";
  static constexpr const char* FeatureUnlockKeyTheGauntlet = "TheGauntlet";
  static constexpr const char* FeatureUnlockKeyRanked = "Ranked";
  static constexpr const char* FeatureUnlockKeyCentralCircuit = "CentralCircuit";
  static constexpr const char* FeatureUnlockKeyPvpChallenge = "PvpChallenge";
  /// Empty for what needn't be unlocked.
  static std::string GetFeatureNameForGameType(GameType type);

  void Initialize() override { Listen(&FeatureService::OnLevers); }
  bool FeatureEnabled(const std::string& leverName) const;

  std::vector<AnyCommand> GetStartupCommands() override { return {GetFeatureLeversRequest{}}; }
  bool IsLoaded() const override { return _levers.has_value(); }
  void Unload() override;

 private:
  void OnLevers(const GetFeatureLeversResponse& response);

  std::optional<std::map<std::string, bool>> _levers;
};
