/*
 * Holds the state of the player's run and has the prize of a finished one given out. The server's
 * status fills `_status`, and until then readers get an empty one. `Collect` notes the expected
 * prize in `_collecting` before it asks, and `OnCollected` uses that note, because the answer may
 * already describe the next run. A match, a collected prize and a failed attempt each lead to
 * reading the status again.
 */
#include "data/modes/CentralCircuitService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "data/rewards/RewardService.h"
#include "engine/reflect/Json.h"
#include "protocol/match/GameOver.h"

REGISTER_DATABASE_SERVICE(CentralCircuitService);

void CentralCircuitService::Initialize() {
  Listen(&CentralCircuitService::OnStatus);
  Listen(&CentralCircuitService::OnCollected);
  Listen(&CentralCircuitService::OnGameOver);
}

void CentralCircuitService::Unload() {
  _status.reset();
  // A prize noted for one player must not be left for the next.
  _collecting = {};
  DatabaseService::Unload();
}

const CentralCircuitStatus& CentralCircuitService::Status() const {
  static const CentralCircuitStatus none;
  return _status ? *_status : none;
}

std::string CentralCircuitService::Contents() const {
  return ToJson(_status);
}

bool CentralCircuitService::HasClaimableReward() const {
  // A run that finished without earning anything has nothing to claim.
  return Status().CurrentState() == CentralCircuitStatus::State::Finished && Status().Reward > 0;
}

void CentralCircuitService::SetStatus(const CentralCircuitStatus& status) {
  // Stored before the event goes out, so that listeners find the new status.
  _status = status;
  ExecuteLoad(CentralCircuitStatusUpdated{});
}

void CentralCircuitService::OnStatus(const CentralCircuitStatusResponseV3& response) {
  if (response.Error.empty()) SetStatus(response.Status);
}

Asked<CentralCircuitCollectResponseV3> CentralCircuitService::Collect() {
  const CentralCircuitCollectRequestV3 request{};
  // A second call while the first is under way must not report the end of the run again or
  // overwrite the noted prize.
  if (!IsAsking(*this, request)) {
    AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::CentralCircuitRunEnd);
    _collecting = Status().SimulateReward();
  }
  const auto readAgain = [this](const auto& reply) {
    // Where there is an answer, `OnCollected` deals with it.
    if (reply.HasAnswer) return;
    // It may have been given all the same.
    auto* rewards = GetService<RewardService>();
    // Judged by the status held so far, so this has to come before `Request`.
    if (reply.IsUncertain() && HasClaimableReward()) rewards->ShowClaimFailed(reply.How);
    rewards->RequestChanged({{.RewardResult = Status().SimulateReward()}});
    Request();
  };
  return Ask<CentralCircuitCollectResponseV3>(*this, request, {.OnFailure = readAgain});
}

void CentralCircuitService::OnCollected(const CentralCircuitCollectResponseV3& response) {
  if (!response.Error.empty()) return;
  SetStatus(response.Status);
  // It may be the next run's status, which names no prize yet.
  Reward given = std::exchange(_collecting, {});
  // A prize named in the answer wins over the note: with 50 noted, an answer with 0 gives 50 and
  // an answer with 60 gives 60.
  if (response.Status.Reward > 0) given = response.Status.SimulateReward();
  auto* rewards = GetService<RewardService>();
  // Without the run's summary it is shown like any other reward.
  const bool isShown =
      DispatchEvent(CentralCircuitCollected{.RewardType = given.Type, .Reward = given.Amount});
  if (!isShown && given.Amount > 0) rewards->ShowRewardAnimation({given});
  rewards->RequestChanged({{.RewardResult = given}});
  Request();  // what the next run earns
}

std::string CentralCircuitService::FormatRunDuration(int64_t seconds) {
  // 359999 seconds are 99:59:59, the most that fits two digits of hours. 7325 gives "02:02:05",
  // and 360000 still gives "99:59:59".
  seconds = std::min(seconds, KMaxDisplaySeconds);
  return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}
