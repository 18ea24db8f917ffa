/*
 * Keeps today's present and claims it over RPC, one claim at a time, guarded by _isClaiming. An
 * answer comes to OnClaimed as an event; a claim without one ends in FailWithoutAnswer. Both then
 * ask for the present again.
 */
#include "modes/DailyDripService.h"

#include "data/CosmeticDatabaseService.h"
#include "data/ShowPopup.h"
#include "engine/Log.h"
#include "net/RPCService.h"
#include "progression/RewardService.h"

REGISTER_DATABASE_SERVICE(DailyDripService);

void DailyDripService::Initialize() {
  Listen(&DailyDripService::OnDailyDrip);
  Listen(&DailyDripService::OnClaimed);
}

void DailyDripService::Unload() {
  _inventoryDailyDrip.reset();
  _isClaiming = false;
  DatabaseService::Unload();
}

void DailyDripService::OnDailyDrip(const GetDailyDripResponse& response) {
  // After an error the present from before stays, and neither the event nor ExecuteLoad follows.
  if (!response.Error.empty()) {
    return LogError("GetDailyDripResponse failed with error: {}", response.Error);
  }
  _inventoryDailyDrip = {.Item = response.Reward, .Claimed = response.Claimed};
  DispatchEvent(DailyDripUpdated{});
  ExecuteLoad();
}

void DailyDripService::ClaimDailyDrip() {
  // By now there may be another.
  if (_inventoryDailyDrip && _inventoryDailyDrip->Claimed) return RequestDailyDrip();
  if (std::exchange(_isClaiming, true)) return;
  const auto fail = [this] { FailWithoutAnswer(); };
  // The same handler serves several callbacks; the flag lets only the first act, and none once
  // OnClaimed has cleared it.
  GetService<RPCService>()->Request<ClaimDailyDripRequest, ClaimDailyDripResponse>(
      {}, [fail](const auto&) { fail(); }, this, {}, fail, fail);
}

void DailyDripService::OnClaimed(const ClaimDailyDripResponse& response) {
  _isClaiming = false;
  auto* rewards = GetService<RewardService>();
  if (!response.Error.empty()) return rewards->ShowClaimFailed();
  const Reward& granted = response.RewardClaim.RewardResult;
  rewards->RequestChanged({granted});
  if (granted.Type == RewardType::CardCosmetic) {
    GetService<CosmeticDatabaseService>()->Cosmetics().AddNewCosmetics(
        *this, {response.RewardClaim.ItemId});
  }
  rewards->ShowRewardAnimation({granted});
  // Marked at once, so a tap before the new data arrives asks for the present instead of claiming
  // twice.
  if (_inventoryDailyDrip) _inventoryDailyDrip->Claimed = true;
  RequestDailyDrip();
}

void DailyDripService::FailWithoutAnswer() {
  // Clears the flag and tests it in one step, which makes repeated calls harmless.
  if (!std::exchange(_isClaiming, false)) return;
  auto* rewards = GetService<RewardService>();
  // It may have been given all the same.
  if (_inventoryDailyDrip) rewards->RequestChanged({_inventoryDailyDrip->Item});
  RequestDailyDrip();
  rewards->ShowClaimFailed();
}
