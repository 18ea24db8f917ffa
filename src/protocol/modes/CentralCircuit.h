#pragma once

#include <cstdint>
#include <string>

#include "protocol/Command.h"
#include "protocol/lobby/MapOffer.h"
#include "protocol/progression/Reward.h"

/// A place on the run's map.
struct CentralCircuitNode {
  std::string Name;
  std::string Description;
};

/// A run: match after match until the player has won or lost enough of them.
struct CentralCircuitStatus {
  enum class State { NotStarted, InProgress, Finished };

  int32_t MaxWins = 0;    ///< complete it
  int32_t MaxLosses = 0;  ///< end it
  int32_t Wins = 0;
  int32_t Losses = 0;
  std::string RewardType;
  int32_t Reward = 0;  ///< how much of it
  bool Entered = false;
  uint32_t RunDurationSeconds = 0;
  int32_t RunTavosCollected = 0;
  int32_t RunTavosAllowed = 0;  ///< more don't count
  CentralCircuitNode CurrentNode;
  // The score, and what it is made of.
  int32_t Score = 0;
  int32_t ScoreTime = 0;
  int32_t ScoreTavo = 0;
  int32_t ScoreWin = 0;
  int32_t ScoreLoss = 0;
  MapDbRecord CurrentNodeMapDbRecord;

  State CurrentState() const;
  // The run's reward, which isn't in the server's list of rewards, for views that show those.
  ::Reward SimulateReward() const;
  static RewardEntry SimulateRewardEntry(bool claimed);
};

struct CentralCircuitStatusRequestV3 : ICommand {};
struct CentralCircuitStatusResponseV3 : IImmediateCommand {
  std::string Error;
  CentralCircuitStatus Status;
};

/// Ends a finished run. The answer has a new one already, but still with the reward of the old.
struct CentralCircuitCollectRequestV3 : ICommand {};
struct CentralCircuitCollectResponseV3 : IImmediateCommand {
  std::string Error;
  CentralCircuitStatus Status;
};
