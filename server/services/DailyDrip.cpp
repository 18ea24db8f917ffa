/*
 * Gives one present a day. The player keeps only the day of his last claim, and both handlers
 * derive from it whether today's is taken.
 */
#include "protocol/modes/DailyDrip.h"

#include <boost/json/value.hpp>

#include "protocol/progression/RewardCommands.h"
#include "server/Days.h"
#include "server/Rewards.h"
#include "server/Service.h"

namespace server {
namespace {
constexpr const char* kLastDay = "Day of the last present";

GetDailyDripResponse GetPresent(Player& player, const GetDailyDripRequest&) {
  auto present = player.Get<GetDailyDripResponse>();
  const boost::json::value* day = player.Find(kLastDay);
  // With 20000 kept, the present is claimed while Today() is 20000 and free again at 20001.
  // Whoever never claimed has no day kept.
  present.Claimed = day && day->as_int64() == Today();
  return present;
}

ClaimDailyDripResponse ClaimPresent(Player& player, const ClaimDailyDripRequest&) {
  const GetDailyDripResponse present = GetPresent(player, {});
  if (present.Claimed) return {.Error = "There is one a day."};
  player.Set(kLastDay, Today());
  ClaimDailyDripResponse answer{.RewardClaim = Give(player, present.Reward)};
  answer.RewardClaim.RewardEntryId = StaticRewardEntryIdDailyDrip;
  return answer;
}

const Service dailyDrip{GetPresent, ClaimPresent};
}  // namespace
}  // namespace server
