#include "protocol/modes/CentralCircuit.h"

#include <boost/json/serialize.hpp>
#include <boost/json/value.hpp>

#include "protocol/lobby/MatchRequests.h"
#include "server/Profile.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Plans.h"
#include "server/services/Leaderboards.h"
#include "server/services/Modes.h"

namespace json = boost::json;

namespace server {
namespace {
using State = CentralCircuitStatus::State;

/// With the place that he has won his way to, and what he would get if the run ended there.
CentralCircuitStatusResponseV3 GetStatus(const Player& player) {
  auto known = player.Get<CentralCircuitStatusResponseV3>();
  const json::array& stations = player.Find("CentralCircuitStations")->as_array();
  const size_t place = std::min(size_t(known.Status.Wins), stations.size() - 1);
  FromJson(json::serialize(stations[place]), known.Status);
  // Before a run, the events page says what waits at its end.
  if (!known.Status.Entered) {
    known.Status.RewardType = stations.back().at("RewardType").as_string().c_str();
  }
  return known;
}
CentralCircuitStatusResponseV3 TellStatus(Player& player, const CentralCircuitStatusRequestV3&) {
  return GetStatus(player);
}

/// Only what is won quickly earns points for its time. Losses take some off a run that has reached
/// its end; one that is lost has no line for them.
void Score(CentralCircuitStatus& run) {
  constexpr int kSecondsAMatch = 540;
  const int allowed = kSecondsAMatch * run.Wins;
  run.ScoreWin = 200 * run.Wins;
  run.ScoreLoss = run.Wins >= run.MaxWins ? -100 * run.Losses : 0;
  run.ScoreTavo = 5 * std::min(run.RunTavosCollected, run.RunTavosAllowed);
  run.ScoreTime = 2 * std::max(allowed - int(run.RunDurationSeconds), 0);
  run.Score = run.ScoreWin + run.ScoreLoss + run.ScoreTavo + run.ScoreTime;
}

/// The first match begins a run; a finished one has to be collected first. At each station a
/// stronger opponent waits.
void Play(Player& player, const CentralCircuitPlayRequest&) {
  constexpr int kRatingPerStation = 350;
  // A match of the run that he is still in is lost, and may have been its last.
  player.GetHall().Leave(player);
  auto known = GetStatus(player);
  if (known.Status.CurrentState() == State::Finished) return match::Refuse(player);
  match::Plan plan = match::PlanFor(player, GameType::CentralCircuit, GameMode::Constructed);
  plan.map = known.Status.CurrentNodeMapDbRecord;
  plan.seats[1] = match::StrangerFor(player, kRatingPerStation * known.Status.Wins);
  if (!Admit(plan)) return;
  known.Status.Entered = true;
  player.Set(known);
  player.GetHall().Begin(std::move(plan));
}

void Remember(Player& player, const CentralCircuitStatus& run) {
  CountRunForLeaderboards(player, run.Score,
                          run.Wins >= run.MaxWins ? int32_t(run.RunDurationSeconds) : 0);
  PlayerInfoAndStats profile = Profile(player);
  PlayerDetails& best = profile.Details;
  best.CCHighestScore = std::max(best.CCHighestScore, run.Score);
  if (run.Wins >= run.MaxWins) {
    const int seconds = int(run.RunDurationSeconds);
    best.CCFastestTime =
        best.CCCompletions == 0 ? seconds : std::min<int>(best.CCFastestTime, seconds);
    ++best.CCCompletions;
  }
  SetProfile(player, profile);
}

CentralCircuitCollectResponseV3 Collect(Player& player, const CentralCircuitCollectRequestV3&) {
  const CentralCircuitStatus ended = GetStatus(player).Status;
  if (ended.CurrentState() != State::Finished) return {.Error = "The run isn't over."};
  Give(player, {.Type = ended.RewardType, .Amount = ended.Reward});
  Remember(player, ended);
  player.Set(CentralCircuitStatusResponseV3{.Status = {.MaxWins = ended.MaxWins,
                                                       .MaxLosses = ended.MaxLosses,
                                                       .RunTavosAllowed = ended.RunTavosAllowed}});
  CentralCircuitStatus next = GetStatus(player).Status;
  next.RewardType = ended.RewardType;
  next.Reward = ended.Reward;
  return {.Status = next};
}

const Service centralCircuit{TellStatus, Play, Collect};
}  // namespace

void CountForCentralCircuit(Player& player, const MatchResult& result) {
  auto known = player.Get<CentralCircuitStatusResponseV3>();
  CentralCircuitStatus& run = known.Status;
  if (run.CurrentState() != State::InProgress) return;
  ++(result.won ? run.Wins : run.Losses);
  run.RunDurationSeconds += uint32_t(result.seconds);
  run.RunTavosCollected += result.tavos;
  Score(run);
  player.Set(known);
  player.Send(GetStatus(player));
}

}  // namespace server
