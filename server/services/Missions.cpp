/*
 * Hands out, counts, pays and renews missions: daily and weekly ones, those of single cards, and
 * those of events. What a player does arrives in CountForMissions as MatchDeeds and raises the
 * progress of the missions that count it. A claim, or the end of a mission's time, then turns
 * finished ones into rewards. Changes are made to a copy of the stored lists, which has to be
 * stored with Set before rewards are given. Answers to claims read the lists again, as giving can
 * change them.
 */
#include "server/services/Missions.h"

#include <boost/json/serialize.hpp>
#include <boost/json/value.hpp>

#include "protocol/collection/CardCommands.h"
#include "protocol/devtools/DeveloperCommands.h"
#include "protocol/progression/MissionCommands.h"
#include "protocol/shop/Currency.h"
#include "server/Balances.h"
#include "server/Days.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/services/Cards.h"

namespace json = boost::json;

namespace server {
namespace {
/// Of those with one card. The ones above count the Tavos that it collects.
constexpr int kLastForPowers = 1003;
/// "Play 5 Cyber cards" is for those who have about as many.
constexpr int kEnoughOfClass = 3;

/// A mission's number tells what it counts, as `data/README.md` lists.
Deed DeedOf(const Mission& mission) {
  // Mission 305 gives 3, 907 gives 90, and 957 gives 95 - 5 = 90 as well; 1003 gives 100.
  const int id = mission.GameDataId;
  // The weekly ones of the many kinds are 95 and 96 in place of 90 and 91.
  return Deed(id < 900 ? id / 100 : id / 10 - (id % 100 >= 50 ? 5 : 0));
}
// The last digit of the number. It is a class only in missions of Deed::CardOfClass, so callers
// check the deed first.
CardClass ClassOf(const Mission& mission) {
  return CardClass(mission.GameDataId % 10);
}

bool NeedsOwnCards(const Mission& mission) {
  return DeedOf(mission) == Deed::CardOfClass || DeedOf(mission) == Deed::CardLevel;
}
bool HasCardsFor(const Player& player, const Mission& mission) {
  if (!NeedsOwnCards(mission)) return true;
  const bool isForLevels = DeedOf(mission) == Deed::CardLevel;
  const GetClientCardsResponse cards = CardsOf(player);
  // Counts cards that he owns and has activated, superpowers aside. Missions for levels need as
  // many that can still rise as their goal asks for; those for a class need kEnoughOfClass of that
  // class.
  return std::ranges::count_if(*cards.Cards, [&](const CardDbRecord& card) {
           const uint32_t id = uint32_t(card.card_template_id);
           const auto own = cards.PlayerCards.find(id);
           return card.card_type != CardType::Superpower && own != cards.PlayerCards.end() &&
                  own->second.Activated &&
                  (isForLevels ? NextLevel(cards, id) != nullptr
                               : card.card_class == ClassOf(mission));
         }) >= (isForLevels ? mission.Goal : kEnoughOfClass);
}

/// One of the others that anybody can do, if possible of a kind that isn't among these.
Mission OtherThan(const std::vector<Mission>& missions, std::vector<Mission> others) {
  std::erase_if(others, NeedsOwnCards);
  const auto isNew = [&](const Mission& other) {
    return std::ranges::none_of(
        missions, [&](const Mission& mission) { return DeedOf(mission) == DeedOf(other); });
  };
  const auto other = std::ranges::find_if(others, isNew);
  // With no new kind to be had, the first one does. An empty list makes at() throw, so a set that
  // replacements come from needs at least one mission that asks for no cards of one's own.
  return other != others.end() ? *other : others.at(0);
}

/// What a mission gives, if he has finished it. None: he hasn't, or he has claimed it. Rewards may
/// bring missions of their own, so they are given once the missions are stored.
template <class M>
std::vector<Reward> Claim(M& mission) {
  // The flag is set only on a finished mission, as the first test ends the condition otherwise. It
  // changes the caller's copy, which he has to store.
  if (!mission.IsFinished() || std::exchange(mission.Claimed, true)) return {};
  return mission.Rewards;
}
std::vector<RewardClaim> GiveAll(Player& player, const std::vector<Reward>& rewards) {
  std::vector<RewardClaim> claims;
  for (const Reward& reward : rewards) claims.push_back(Give(player, reward));
  return claims;
}
/// What he has finished and not claimed is his, even when another mission takes its place.
template <class M>
void ClaimAll(std::vector<M>& missions, std::vector<Reward>& due) {
  for (M& mission : missions) {
    for (const Reward& reward : Claim(mission)) due.push_back(reward);
  }
}

/// The next ones of the list in place of those that he has. They last as long as those would have.
template <class Refresh>
Refresh Replace(Player& player, MissionLists& missions, const std::string& list, TimeSpan period) {
  // The type's name is the key of both the data's array of sets and the player's turn in it.
  const std::string name(TypeOf<Refresh>().name);
  const json::value* known = player.Find(name);
  const json::array& all = known->as_array();
  const size_t turn = player.NextTurn(name);
  // Past the last set it begins again with the first: with 4 sets, place 5 gives the set at 1.
  // Each call parses a set of its own, which may be changed freely.
  const auto at = [&](size_t place) {
    Refresh refresh;
    FromJson(json::serialize(all.at(place % all.size())), refresh);
    return refresh;
  };
  Refresh next = at(turn);
  // Replacements come from the set after this one. They are compared with the list as it stands,
  // earlier replacements included, so two of them don't take the same kind while another is to be
  // had.
  for (Mission& mission : next.Missions[list]) {
    if (!HasCardsFor(player, mission))
      mission = OtherThan(next.Missions[list], at(turn + 1).Missions[list]);
  }
  // A reference into the caller's lists: writing to it changes them, and he has to store them.
  std::vector<Mission>& held = missions[list];
  // Has to be worked out before the old missions are overwritten. An empty list, or one without a
  // time, counts from the default DateTime.
  const DateTime end =
      NextEnd(held.empty() ? DateTime() : held[0].Expiration.value_or(DateTime()), period);
  held = next.Missions[list];
  for (Mission& mission : held) mission.Expiration = end;
  next.Missions = missions;
  return next;
}

/// New missions cost more each time, until the day or the week brings some by itself: the next
/// price above this one. The highest stays.
template <class Refresh>
uint32_t PriceAbove(const Player& player, uint32_t Refresh::*cost, uint32_t before) {
  std::vector<Refresh> all;
  FromJson(json::serialize(*player.Find(TypeOf<Refresh>().name)), all);
  std::optional<uint32_t> next;
  for (const Refresh& each : all) {
    // With prices of 50, 100 and 200, a price of 0 leads to 50, 50 to 100, and 200 to itself.
    // Their order in the data doesn't matter.
    if (each.*cost > before) next = std::min(next.value_or(each.*cost), each.*cost);
  }
  return next.value_or(before);
}

uint32_t DailyPriceAbove(const Player& player, uint32_t before) {
  return PriceAbove(player, &RefreshDailyMissionsResponse::DailyRefreshCost, before);
}
uint32_t WeeklyPriceAbove(const Player& player, uint32_t before) {
  return PriceAbove(player, &RefreshWeeklyMissionsResponse::WeeklyRefreshCost, before);
}

bool HasExpired(const std::vector<Mission>& missions, TimeSpan period) {
  // The first mission speaks for the list, because Replace gives all of them the same end. An
  // empty list, or one without a time, doesn't expire.
  return !missions.empty() && missions[0].Expiration && IsOver(*missions[0].Expiration, period);
}

GetActiveMissionsResponse GetMissions(Player& player, const GetActiveMissionsRequest& request) {
  auto known = MissionsOf(player);
  const bool newDay = HasExpired(known.Missions["Daily"], kDay);
  const bool newWeek = HasExpired(known.Missions["Weekly"], kWeek);
  if (!request.AssignNewMissions || (!newDay && !newWeek)) return known;
  std::vector<Reward> due;
  if (newDay) {
    // Comes before Replace, which overwrites the old missions and with them what was still to be
    // claimed.
    ClaimAll(known.Missions["Daily"], due);
    const auto next = Replace<RefreshDailyMissionsResponse>(player, known.Missions, "Daily", kDay);
    known.DailyRefreshCurrency = next.DailyRefreshCurrency;
    // From 0 up, so the new day begins with the lowest price again.
    known.DailyRefreshCost = DailyPriceAbove(player, 0);
  }
  if (newWeek) {
    ClaimAll(known.Missions["Weekly"], due);
    const auto next =
        Replace<RefreshWeeklyMissionsResponse>(player, known.Missions, "Weekly", kWeek);
    known.WeeklyRefreshCurrency = next.WeeklyRefreshCurrency;
    known.WeeklyRefreshCost = WeeklyPriceAbove(player, 0);
  }
  player.Set(known);
  SendBalances(player, GiveAll(player, due));
  return MissionsOf(player);
}

constexpr const char* kNothing = "There is nothing to claim.";

ClaimMissionResponse ClaimMission(Player& player, const ClaimMissionRequest& request) {
  auto known = MissionsOf(player);
  for (auto& [list, missions] : known.Missions) {
    // PlayerDataId tells the missions of different cards apart, which share their GameDataId.
    const auto mission = std::ranges::find(missions, request.MissionId, &Mission::PlayerDataId);
    if (mission == missions.end()) continue;
    const std::vector<Reward> rewards = Claim(*mission);
    if (rewards.empty()) break;
    player.Set(known);
    const std::vector<RewardClaim> claims = GiveAll(player, rewards);
    return {.RewardClaims = claims, .Mission = *mission, .Missions = MissionsOf(player).Missions};
  }
  return {.Error = kNothing};
}

RefreshDailyMissionsResponse RefreshDaily(Player& player, const RefreshDailyMissionsRequest&) {
  auto known = MissionsOf(player);
  // Paid first: if this fails, neither the missions nor the turn in the data's sets has moved.
  if (!Pay(player, ParseCurrency(known.DailyRefreshCurrency), int32_t(known.DailyRefreshCost))) {
    return {.Error = "Not enough."};
  }
  auto next = Replace<RefreshDailyMissionsResponse>(player, known.Missions, "Daily", kDay);
  known.DailyRefreshCurrency = next.DailyRefreshCurrency;
  // The answer gets the same price as the store, in place of the one that came with the set.
  known.DailyRefreshCost = next.DailyRefreshCost = DailyPriceAbove(player, known.DailyRefreshCost);
  player.Set(known);
  return next;
}
RefreshWeeklyMissionsResponse RefreshWeekly(Player& player, const RefreshWeeklyMissionsRequest&) {
  auto known = MissionsOf(player);
  if (!Pay(player, ParseCurrency(known.WeeklyRefreshCurrency), int32_t(known.WeeklyRefreshCost))) {
    return {.Error = "Not enough."};
  }
  auto next = Replace<RefreshWeeklyMissionsResponse>(player, known.Missions, "Weekly", kWeek);
  known.WeeklyRefreshCurrency = next.WeeklyRefreshCurrency;
  known.WeeklyRefreshCost = next.WeeklyRefreshCost =
      WeeklyPriceAbove(player, known.WeeklyRefreshCost);
  player.Set(known);
  return next;
}

GetActiveEventMissionsResponse GetEventMissions(Player& player,
                                                const GetActiveEventMissionsRequest&) {
  auto known = player.Get<GetActiveEventMissionsResponse>();
  std::vector<Reward> due;
  // The lunch is long: when it is over, the next one begins.
  for (EventMission& mission : known.EventMissions) {
    // An end that stays the same means that the mission still runs.
    const DateTime end = NextEnd(mission.End, kWeek);
    if (end == mission.End) continue;
    // Claim has to see the old progress and flag, which the lines below clear.
    for (const Reward& reward : Claim(mission)) due.push_back(reward);
    mission.Start = end - kWeek;
    mission.End = end;
    mission.Progress = 0;
    mission.Claimed = false;
    player.Set(known);
  }
  SendBalances(player, GiveAll(player, due));
  return player.Get<GetActiveEventMissionsResponse>();
}

ClaimEventMissionResponse ClaimEventMission(Player& player,
                                            const ClaimEventMissionRequest& request) {
  auto known = player.Get<GetActiveEventMissionsResponse>();
  const auto mission =
      std::ranges::find(known.EventMissions, request.EventMissionId, &EventMission::GameDataId);
  if (mission == known.EventMissions.end()) return {.Error = kNothing};
  const std::vector<Reward> rewards = Claim(*mission);
  if (rewards.empty()) return {.Error = kNothing};
  player.Set(known);
  ClaimEventMissionResponse response;
  static_cast<EventMissionTexts&>(response) = known;
  response.RewardClaims = GiveAll(player, rewards);
  response.EventMission = *mission;
  response.EventMissions = player.Get<GetActiveEventMissionsResponse>().EventMissions;
  return response;
}

template <class Key>
int32_t TimesOf(const std::map<Key, int32_t>& times, Key key) {
  const auto found = times.find(key);
  return found == times.end() ? 0 : found->second;
}

int32_t Gain(const Mission& mission, const MatchDeeds& deeds) {
  const Deed deed = DeedOf(mission);
  if (deed == Deed::CardOfClass) return TimesOf(deeds.classesPlayed, ClassOf(mission));
  if (deed != Deed::WithCard) return TimesOf(deeds.times, deed);
  // One card's missions differ by number: below 1003 they count how often it was played, at 1003
  // they gain 1 if it is among `wonWith`, however often, and above that they gain its Tavos.
  const int32_t card = mission.GetCardId();
  if (mission.GameDataId < kLastForPowers) return TimesOf(deeds.cardsPlayed, card);
  if (mission.GameDataId == kLastForPowers) return std::ranges::count(deeds.wonWith, card) != 0;
  return TimesOf(deeds.tavosByCard, card);
}
int32_t Gain(const EventMission& mission, const MatchDeeds& deeds) {
  constexpr Deed kDeeds[] = {Deed::FriendPlayed, Deed::CoinSpent,   Deed::Win,
                             Deed::Tavo,         Deed::MachinePull, Deed::Match};
  // 2001 is the first place and 2006 the last. A smaller number wraps round to a huge one in
  // size_t, so the single test below catches both sides.
  const size_t place = size_t(mission.GameDataId) - 2001;
  return place < std::size(kDeeds) ? TimesOf(deeds.times, kDeeds[place]) : 0;
}

template <class M>
bool Count(std::vector<M>& missions, const MatchDeeds& deeds) {
  bool counted = false;
  for (M& mission : missions) {
    const int32_t gain = Gain(mission, deeds);
    if (mission.IsFinished() || gain == 0) continue;
    // Stops at the goal: 4 done, a gain of 3 and a goal of 5 give 5.
    mission.Progress = std::min(mission.Progress + gain, mission.Goal);
    counted = true;
  }
  return counted;
}

void ReassignMissions(Player& player, const ForceReassignMissionsRequest& request) {
  // Takes no payment and leaves the prices as they are. The returned sets aren't needed, as
  // Replace has already changed the lists in `known`.
  auto known = MissionsOf(player);
  if (request.DailyMissions)
    Replace<RefreshDailyMissionsResponse>(player, known.Missions, "Daily", kDay);
  if (request.WeeklyMissions)
    Replace<RefreshWeeklyMissionsResponse>(player, known.Missions, "Weekly", kWeek);
  player.Set(known);
}

const Service missionTools{ForDevelopers{}, ReassignMissions};
const Service missions{GetMissions,   ClaimMission,     RefreshDaily,
                       RefreshWeekly, GetEventMissions, ClaimEventMission};
}  // namespace

GetActiveMissionsResponse MissionsOf(const Player& player) {
  auto known = player.Get<GetActiveMissionsResponse>();
  // Finished ones go to the end, and within both groups the order stays. Only the copy is sorted,
  // but whoever stores it stores this order, too.
  std::ranges::stable_sort(known.Missions["Card"], {}, &Mission::IsFinished);
  return known;
}

GetActiveMissionsResponse TodaysMissions(Player& player) {
  return GetMissions(player, {});
}
GetActiveEventMissionsResponse TodaysEventMissions(Player& player) {
  return GetEventMissions(player, {});
}

void GiveCardMissions(Player& player, uint32_t cardId) {
  auto known = MissionsOf(player);
  std::vector<Mission>& held = known.Missions["Card"];
  const std::string group = fmt::format("Card_{}", cardId);
  const auto cards = player.Get<GetClientCardsResponse>();
  const auto card =
      std::ranges::find(*cards.Cards, int32_t(cardId), &CardDbRecord::card_template_id);
  // A second call for the same card changes nothing, as its group is already there.
  if (card == cards.Cards->end() || std::ranges::count(held, group, &Mission::Group) != 0) return;

  std::vector<Mission> missions;
  FromJson(json::serialize(*player.Find("CardMissions")), missions);
  for (Mission& mission : missions) {
    // Powers collect nothing.
    if (mission.GameDataId > kLastForPowers && card->card_type == CardType::Power) continue;
    mission.Group = group;
    // Card 17 and mission 1003 give 171003. This stays unique while mission numbers are below
    // 10000, and fits into 32 bits for card numbers up to 214747.
    mission.PlayerDataId = int32_t(cardId) * 10000 + mission.GameDataId;
    for (Reward& reward : mission.Rewards) {
      // The data's missions are a pattern for whatever card comes; here the reward becomes this
      // card's.
      reward.Data.Ids = {int32_t(cardId)};
      reward.Metadata.Description = card->name + " Bytes";
    }
    held.push_back(std::move(mission));
  }
  player.Set(known);
}

void CountForMissions(Player& player, Deed deed, int32_t times) {
  CountForMissions(player, {.times = {{deed, times}}});
}

void CountForMissions(Player& player, const MatchDeeds& deeds) {
  auto known = MissionsOf(player);
  bool counted = false;
  // Not ||, which would skip the remaining lists once one has counted.
  for (auto& [list, missions] : known.Missions) counted |= Count(missions, deeds);
  if (counted) player.Set(known);
  auto event = player.Get<GetActiveEventMissionsResponse>();
  if (Count(event.EventMissions, deeds)) player.Set(event);
}

}  // namespace server
