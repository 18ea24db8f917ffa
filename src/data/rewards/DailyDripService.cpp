/*
 * Keeps the latest daily present and claims it for the player. A claim that succeeds ends in
 * `OnClaimed`, which shows the reward and marks the present as taken; one that fails ends in
 * `Fail`. Both then read the present again, so the server has the last word.
 */
#include "data/rewards/DailyDripService.h"

#include "data/rewards/RewardService.h"
#include "engine/Log.h"

REGISTER_DATABASE_SERVICE(DailyDripService);

void DailyDripService::Initialize() {
  Listen(&DailyDripService::OnDailyDrip);
  Listen(&DailyDripService::OnClaimed);
}

void DailyDripService::Unload() {
  _inventoryDailyDrip.reset();
  DatabaseService::Unload();
}

void DailyDripService::OnDailyDrip(const GetDailyDripResponse& response) {
  // After an error the present known so far stays, and `DailyDripUpdated` doesn't go out.
  if (!response.Error.empty()) {
    return LogError("GetDailyDripResponse failed with error: {}", response.Error);
  }
  _inventoryDailyDrip = {.Item = response.Reward, .Claimed = response.Claimed};
  ExecuteLoad(DailyDripUpdated{});
}

Asked<ClaimDailyDripResponse> DailyDripService::ClaimDailyDrip() {
  // While no present is known the claim is sent all the same, and the server decides.
  if (_inventoryDailyDrip && _inventoryDailyDrip->Claimed) {
    RequestDailyDrip();  // by now there may be another
    return NotAsked<ClaimDailyDripResponse>();
  }
  return Ask<ClaimDailyDripResponse>(*this, ClaimDailyDripRequest{},
                                     {.OnFailure = [this](const auto& reply) { Fail(reply.How); }});
}

void DailyDripService::OnClaimed(const ClaimDailyDripResponse& response) {
  if (!response.Error.empty()) return;  // whoever still waits for it is told
  auto* rewards = GetService<RewardService>();
  rewards->RequestChanged({response.RewardClaim});
  rewards->ShowRewardAnimation({response.RewardClaim.RewardResult});
  // Marked before the new reading arrives, so that a second tap meanwhile is stopped in
  // `ClaimDailyDrip`.
  if (_inventoryDailyDrip) _inventoryDailyDrip->Claimed = true;
  RequestDailyDrip();
}

void DailyDripService::Fail(Ending how) {
  auto* rewards = GetService<RewardService>();
  // It may have been given all the same.
  if (_inventoryDailyDrip) {
    rewards->RequestChanged({{.RewardResult = _inventoryDailyDrip->Item}});
  }
  RequestDailyDrip();
  rewards->ShowClaimFailed(how);
}
