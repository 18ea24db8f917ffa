/*
 * Describes and registers the run's records and commands, and derives from a status the stage of
 * the run and its prize in the form of an ordinary reward. Both answers carry a whole status, so
 * the same methods work on either.
 */
#include "protocol/modes/CentralCircuit.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(CentralCircuitNode, (), (Name, Description))
BOOST_DESCRIBE_STRUCT(CentralCircuitStatus, (),
                      (MaxWins, MaxLosses, Wins, Losses, RewardType, Reward, Entered,
                       RunDurationSeconds, RunTavosCollected, RunTavosAllowed, CurrentNode, Score,
                       ScoreTime, ScoreTavo, ScoreWin, ScoreLoss, CurrentNodeMapDbRecord))
BOOST_DESCRIBE_STRUCT(CentralCircuitStatusRequestV3, (ICommand), ())
BOOST_DESCRIBE_STRUCT(CentralCircuitStatusResponseV3, (IImmediateCommand), (Error, Status))
BOOST_DESCRIBE_STRUCT(CentralCircuitCollectRequestV3, (ICommand), ())
BOOST_DESCRIBE_STRUCT(CentralCircuitCollectResponseV3, (IImmediateCommand), (Error, Status))
REGISTER_RECORD(CentralCircuitNode);
REGISTER_RECORD(CentralCircuitStatus);
REGISTER_RECORD(CentralCircuitStatusRequestV3);
REGISTER_RECORD(CentralCircuitStatusResponseV3);
REGISTER_RECORD(CentralCircuitCollectRequestV3);
REGISTER_RECORD(CentralCircuitCollectResponseV3);

CentralCircuitStatus::State CentralCircuitStatus::CurrentState() const {
  // Has to come first: in a default status all counts are 0, and 0 >= 0 below would call the run
  // finished.
  if (!Entered) return State::NotStarted;
  return Wins >= MaxWins || Losses >= MaxLosses ? State::Finished : State::InProgress;
}

Reward CentralCircuitStatus::SimulateReward() const {
  // Inside the method, Reward is the member with the amount, not the type.
  return {.Id = StaticRewardIdCentralCircuit, .Type = RewardType, .Amount = Reward};
}

RewardEntry CentralCircuitStatus::SimulateRewardEntry(bool claimed) {
  // RewardId repeats the Id that SimulateReward gives, which ties the entry to that reward.
  return {.Id = StaticRewardEntryIdCentralCircuit,
          .RewardId = StaticRewardIdCentralCircuit,
          .Claimed = claimed};
}
