#include "protocol/modes/DailyChallenge.h"

#include "protocol/lobby/MatchRequests.h"
#include "protocol/menu/Carousel.h"
#include "server/Days.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Plans.h"
#include "server/services/Modes.h"

namespace server {
namespace {

/// Each day's prize has a number of its own, for three years. Others' begin after them.
constexpr uint32_t kFirstPrize = 81001, kLastPrize = 81999;

/// What is kept is of the day on which he last played. So nothing is lost when the machine's date
/// is wrong for a while.
DailyChallengesDetailsRes TodaysDetails(const Player& player) {
  auto known = player.Get<DailyChallengesDetailsRes>();
  // Whoever began before midnight still wins that day's.
  if (MatchOf(player, GameType::DailyChallenge)) return known;
  const DateTime last = std::exchange(known.NextReset, NextMidnight());
  if (last == known.NextReset) return known;
  DailyChallengePlayerData& data = *known.Data;
  data.LeaderboardReset = known.NextReset;
  const TimeSpan since = known.NextReset - last;
  if (since > kDay || (since > TimeSpan() && !known.Completed)) data.CurrentStreak = 0;
  known.Completed = false;
  data.Attempts = 0;
  const uint32_t before = data.RewardEntry.Id;
  data.RewardEntry = {.Id = before < kLastPrize ? before + 1 : kFirstPrize};
  return known;
}

DailyChallengesDetailsRes GetDetails(Player& player, const DailyChallengesDetailsReq&) {
  const DailyChallengesDetailsRes today = TodaysDetails(player);
  const RewardEntry won = player.Get<DailyChallengesDetailsRes>().Data->RewardEntry;
  if (won.Id != today.Data->RewardEntry.Id) GiveUnclaimed(player, {won});
  return today;
}

/// The house, with its prize, is that of the day that the details are about.
CarouselInfoResponse GetCarousel(Player& player, const CarouselInfoRequest&) {
  const DateTime end = GetDetails(player, {}).NextReset;
  return player.Get<CarouselInfoResponse>(std::to_string(end.ticks / kDay.ticks - 1));
}

CarouselGameData TodaysHouse(Player& player) {
  const auto carousel = GetCarousel(player, {});
  for (const CarouselMessage& each : *carousel.Messages) {
    if (each.GameData.GameMode == GameMode::Scenario) return each.GameData;
  }
  return {};
}

/// Whoever has kept the menu open past midnight asks for yesterday's. Whoever comes from a match
/// just plays on.
void PlayTodaysHouse(Player& player, const MatchPlayDailyChallengeRequest& request) {
  const bool isAgain = MatchOf(player, GameType::DailyChallenge);
  // A try that he is still at is lost, and may have been yesterday's.
  player.GetHall().Leave(player);
  const CarouselGameData house = TodaysHouse(player);
  if (request.ScenarioId != house.ScenarioId && !isAgain) {
    return player.ChangeScene("MainMenuMapScene",
                              ChangeSceneReason::ChangeSceneReasonDailyChallengeScenarioMismatch);
  }
  std::optional<match::Plan> plan =
      PlanOfScenario(player, GameType::DailyChallenge, house.ScenarioId, match::Difficulty::Normal);
  if (!plan) return match::Refuse(player);
  plan->story->Reward = house.Reward;
  if (!Admit(*plan)) return;
  player.Set(GetDetails(player, {}));
  player.GetHall().Begin(std::move(*plan));
}

const Service dailyChallenge{GetDetails, GetCarousel, PlayTodaysHouse};
}  // namespace

DailyChallengePlayerData DailyChallengesOf(const Player& player) {
  return *TodaysDetails(player).Data;
}

void CountForDailyChallenge(Player& player, const MatchResult& result) {
  DailyChallengesDetailsRes known = GetDetails(player, {});
  if (known.Completed) return;
  DailyChallengePlayerData& data = *known.Data;
  ++data.Attempts;
  if (result.won) {
    known.Completed = true;
    ++data.LifetimeWins;
    ++data.CompletionsByAttempts[fmt::format("N{}", data.Attempts)];
    data.HighestStreak = std::max(data.HighestStreak, ++data.CurrentStreak);
    data.RewardEntry.RewardId = result.rewardId;
  }
  player.Set(known);
  player.Send(known);
}

}  // namespace server
