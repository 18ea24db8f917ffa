/*
 * Keeps the missions in named lists, together with the prices for refreshing the daily and weekly
 * ones. Full answers replace all lists, while matches, claims and refreshes pass through
 * TakeChanges, which merges their lists and then requests everything again. Paid refreshes go
 * through Buy, which raises a click shield; it stays up until the answer, a failure or Unload
 * calls LiftClickShield. The remaining methods derive notifications, expirations and selections
 * from the stored lists.
 */
#include "data/missions/MissionsService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardEvents.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/rewards/RewardService.h"
#include "data/shop/PurchaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Json.h"
#include "net/playback/Player.h"
#include "protocol/match/GameOver.h"

REGISTER_DATABASE_SERVICE(MissionsService);

void MissionsService::Initialize() {
  Listen(&MissionsService::OnActiveMissions);
  Listen(&MissionsService::OnClaimed);
  Listen(&MissionsService::OnDailyRefreshed);
  Listen(&MissionsService::OnWeeklyRefreshed);
  Listen(&MissionsService::OnGameOver);
}

void MissionsService::Unload() {
  _missions.clear();
  _missionsLoaded = false;
  // A purchase may still be under way here, and its shield must not outlast the data.
  LiftClickShield();
  DatabaseService::Unload();
}

void MissionsService::UpdateWithReceivedMissions(const MissionLists& missions) {
  _missions = missions;
  _missionsLoaded = true;
  ExecuteLoad(MissionsReceived{});
}

void MissionsService::TakeChanges(const MissionLists& changed) {
  MissionLists all = changed;
  // Inserting skips keys that exist, so a changed list wins as a whole and the others are kept.
  // With Daily {1, 2} and Weekly {3} stored, a change of Daily {5} gives Daily {5} and Weekly {3}.
  // Missions aren't merged one by one within a list.
  all.insert(_missions.begin(), _missions.end());
  UpdateWithReceivedMissions(all);
  Request();
}

void MissionsService::OnActiveMissions(const GetActiveMissionsResponse& response) {
  _dailyRefreshCurrency = CurrencyService::ParseCurrency(response.DailyRefreshCurrency);
  _dailyRefreshCost = response.DailyRefreshCost;
  _weeklyRefreshCurrency = CurrencyService::ParseCurrency(response.WeeklyRefreshCurrency);
  _weeklyRefreshCost = response.WeeklyRefreshCost;
  UpdateWithReceivedMissions(response.Missions);
}

void MissionsService::OnGameOver(const GameOverCommandV2& result) {
  const PlayerGameResult* own = result.ResultOf(GetService<Player>()->currentId);
  if (own) TakeChanges(own->Missions);
}

Asked<ClaimMissionResponse> MissionsService::ClaimMission(int32_t missionId) {
  const auto fail = [this](const Reply<ClaimMissionResponse>& reply) {
    // An answer that carries an error reaches OnClaimed, which reads everything again itself; only
    // silence is explained to the player here.
    if (reply.HasAnswer) return;
    ReadAgain<MissionsService, CurrencyService>(*this);
    GetService<RewardService>()->ShowClaimFailed(reply.How);
  };
  return Ask<ClaimMissionResponse>(*this, ClaimMissionRequest{.MissionId = missionId},
                                   {.OnFailure = fail});
}

void MissionsService::OnClaimed(const ClaimMissionResponse& response) {
  if (!response.Error.empty()) {
    // He may have it already, from a claim whose answer was lost.
    ReadAgain<MissionsService, CurrencyService>(*this);
    return LogError("{}", response.Error);
  }
  AnalyticsWrapper::PublishNextCount(*this, AnalyticsWrapper::MissionsCompleted,
                                     StateKeys::kMissionsCompleted);

  DispatchEvent(MissionClaimed{response.Mission, response.RewardClaims});
  TakeChanges(response.Missions);
  GetService<RewardService>()->ProcessRewardClaims(response.RewardClaims);
  // The card comes from the mission, not from the reward's own data, and is the same for all its
  // rewards.
  const int32_t card = response.Mission.GetCardId();
  for (const Reward& reward : response.Mission.Rewards) {
    if (reward.Type == RewardType::CardBytes) TellCardBytes(*this, card, reward.Amount);
  }
}

template <Command Answer>
Asked<Answer> MissionsService::Buy(const AnyCommand& request, Currency currency,
                                   std::function<uint32_t()> cost) {
  // Daily and weekly missions aren't bought at the same time: there is one shield for both.
  if (_isBuying && !IsAsking(*this, request)) return NotAsked<Answer>();
  // The exchange yields the old value, so such a repeat doesn't raise the shield a second time.
  if (!std::exchange(_isBuying, true)) DispatchEvent(ToggleClickShield{.Active = true});
  // An answer has lifted it already; a refusal or silence must, too.
  const auto fail = [=, this](const Reply<Answer>& reply) {
    if (!reply.HasAnswer) LiftClickShield();
    // Only a refusal gets this explanation. The cost is handed over as a function, so whoever
    // calls it reads the price stored at that moment, not the one from the time of the click.
    if (reply.How != Ending::Refused) return;
    Request();  // the price may have risen on another phone
    GetService<PurchaseService>()->ExplainRefusal(currency, cost);
  };
  return Ask<Answer>(
      *this, request,
      {.Pays = GetService<CurrencyService>()->PaysWith(currency), .OnFailure = fail});
}

void MissionsService::LiftClickShield() {
  // Sends the event only when the flag drops from true to false, so the answer, the failure and
  // Unload may all call this in any order.
  if (std::exchange(_isBuying, false)) DispatchEvent(ToggleClickShield{.Active = false});
}

Asked<RefreshDailyMissionsResponse> MissionsService::RefreshDailyMissions() {
  return Buy<RefreshDailyMissionsResponse>(RefreshDailyMissionsRequest{}, _dailyRefreshCurrency,
                                           [this] { return _dailyRefreshCost; });
}
Asked<RefreshWeeklyMissionsResponse> MissionsService::RefreshWeeklyMissions() {
  return Buy<RefreshWeeklyMissionsResponse>(RefreshWeeklyMissionsRequest{}, _weeklyRefreshCurrency,
                                            [this] { return _weeklyRefreshCost; });
}

void MissionsService::OnDailyRefreshed(const RefreshDailyMissionsResponse& response) {
  // Comes before the error check, so that a refused refresh frees the screen as well.
  LiftClickShield();
  if (!response.Error.empty()) return LogError("{}", response.Error);
  _dailyRefreshCurrency = CurrencyService::ParseCurrency(response.DailyRefreshCurrency);
  _dailyRefreshCost = response.DailyRefreshCost;
  TakeChanges(response.Missions);
  // The refresh has been paid for, so the balance is read again.
  GetService<CurrencyService>()->Request();
}
void MissionsService::OnWeeklyRefreshed(const RefreshWeeklyMissionsResponse& response) {
  // The shield is shared with the daily refresh and has to fall here under the same condition:
  // whatever the answer says.
  LiftClickShield();
  if (!response.Error.empty()) return LogError("{}", response.Error);
  _weeklyRefreshCurrency = CurrencyService::ParseCurrency(response.WeeklyRefreshCurrency);
  _weeklyRefreshCost = response.WeeklyRefreshCost;
  TakeChanges(response.Missions);
  GetService<CurrencyService>()->Request();
}

MissionsService::Notifications MissionsService::CheckNotifications() const {
  Notifications found;
  const DeckModel deck = GetService<DeckDatabaseService>()->SelectedDeck();
  for (const auto& [list, missions] : _missions) {
    for (const Mission& mission : missions) {
      if (!mission.IsFinished() || mission.Claimed) continue;
      const int32_t card = mission.GetCardId();
      // Tested before the card, so a daily mission counts as Timed even if its card is in the
      // deck. Otherwise, a finished mission for card 12 sets Deck if the selected deck holds 12,
      // and Other if not. Several flags can be set at once.
      if (mission.Group == Mission::GroupDaily || mission.Group == Mission::GroupWeekly) {
        found.Timed = true;
      } else if (card != 0 && std::ranges::count(deck.CardIds, card) > 0) {
        found.Deck = true;
      } else {
        found.Other = true;
      }
    }
  }
  return found;
}

const std::vector<Mission>& MissionsService::MissionsOf(const std::string& list) const {
  static const std::vector<Mission> none;
  const auto found = _missions.find(list);
  return found == _missions.end() ? none : found->second;
}

DateTime MissionsService::GetExpiration(const std::string& list) const {
  // Remains the result for a list that is unknown, empty or without any expiration. With ends at
  // 10:00, none and 8:00, the result is 8:00.
  DateTime first = DateTime::Max();
  for (const Mission& mission : MissionsOf(list)) {
    if (mission.Expiration) first = std::min(first, *mission.Expiration);
  }
  return first;
}

std::string MissionsService::Contents() const {
  // The prices and currencies are part of the text, so a new price alone makes it differ even when
  // the missions are unchanged.
  return ToJson(_missions) +
         ToJson(std::vector{_dailyRefreshCost, _weeklyRefreshCost, uint32_t(_dailyRefreshCurrency),
                            uint32_t(_weeklyRefreshCurrency)});
}

std::vector<DateTime> MissionsService::Ends() const {
  // Each list contributes only its earliest end.
  return EndsOf(_missions, [this](const auto& list) { return GetExpiration(list.first); });
}

std::vector<Mission> MissionsService::GetCardMissions(int32_t cardTemplateId) const {
  std::vector<Mission> ofCard;
  const auto found = _missions.find(std::string(GroupPrefixCard));
  if (found == _missions.end()) return ofCard;
  // The missions of all cards share one list and differ by group: the prefix, an underscore and
  // the card's id, such as 12. The comparison is exact, so card 1 doesn't pick up the missions of
  // card 12.
  const std::string group = fmt::format("{}_{}", GroupPrefixCard, cardTemplateId);
  std::ranges::copy_if(found->second, std::back_inserter(ofCard),
                       [&](const Mission& mission) { return mission.Group == group; });
  return ofCard;
}

std::vector<Mission> MissionsService::GetMissionsSortedByCompletion() const {
  std::vector<Mission> sorted;
  for (const auto& [list, missions] : _missions) {
    std::ranges::copy_if(missions, std::back_inserter(sorted),
                         [](const Mission& mission) { return !mission.Claimed; });
  }
  // Stable, so missions that compare as equal keep the order of their lists and their order within
  // them.
  std::ranges::stable_sort(sorted,
                           [](const Mission& a, const Mission& b) { return a.CompareTo(b) < 0; });
  return sorted;
}

int MissionsService::GetNumUnclaimedMissions() const {
  // Claimed missions have already been left out of that list, so being finished is the only test
  // needed.
  return int(std::ranges::count_if(GetMissionsSortedByCompletion(), &Mission::IsFinished));
}
