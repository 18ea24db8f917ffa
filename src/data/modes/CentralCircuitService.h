#pragma once

#include <optional>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/modes/CentralCircuit.h"

struct GameOverCommandV2;

/// The run has got on, or there is another.
struct CentralCircuitStatusUpdated {};

/// The player has been given this for the run that he has finished.
struct CentralCircuitCollected {
  std::string RewardType;
  int32_t Reward = 0;
};

/// The player's run.
class CentralCircuitService : public DatabaseService {
 public:
  static constexpr int64_t KMaxDisplaySeconds = 359999;

  /// With nothing in it until the server has sent it.
  const CentralCircuitStatus& Status() const;
  /// The run is over, and its prize waits.
  bool HasClaimableReward() const;
  /// Ends the finished run and has its reward given. Whoever asks for it shows it.
  Asked<CentralCircuitCollectResponseV3> Collect();

  /// "01:02:03", at most "99:59:59".
  static std::string FormatRunDuration(int64_t seconds);

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override {
    return {CentralCircuitStatusRequestV3{}};
  }
  bool IsLoaded() const override { return _status.has_value(); }
  void Unload() override;

 private:
  std::string Contents() const override;
  void OnStatus(const CentralCircuitStatusResponseV3& response);
  void OnCollected(const CentralCircuitCollectResponseV3& response);
  void OnGameOver(const GameOverCommandV2& result) { Request(); }
  void SetStatus(const CentralCircuitStatus& status);

  std::optional<CentralCircuitStatus> _status;
  Reward _collecting;  ///< the finished run's prize
};
