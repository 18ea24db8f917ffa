#include "engine/reflect/EnumName.h"
#include "protocol/progression/Milestone.h"
#include "protocol/shop/Currency.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/services/Cards.h"

namespace server {
namespace {

/// What a stop's lists hold, as rewards like all others. Cutscenes and wallpapers are only shown.
std::vector<Reward> RewardsOf(const MilestoneRewards& stop) {
  std::vector<Reward> rewards;
  const auto add = [&](std::string_view type, const auto& ids) {
    for (const auto id : ids) {
      rewards.push_back({.Type = std::string(type), .Data = {.Ids = {int32_t(id)}}});
    }
  };
  for (const GrantCurrency& each : stop.GrantCurrencies) {
    rewards.push_back({.Type = RewardType::FromCurrency(ParseCurrency(each.CurrencyType)),
                       .Amount = each.Amount});
  }
  for (const ArcadeReward& each : stop.ArcadeRewards) {
    rewards.push_back({.Type = std::string(RoadReward::Machine),
                       .Metadata = {.Description = each.Name, .AssetKeyArt = each.Thumbnail}});
  }
  add(RoadReward::Pro, stop.GrantPros);
  add(RoadReward::ProDeck, stop.ProDeckIds);
  add(RoadReward::GameType, stop.GrantGameTypes);
  add(RoadReward::Place, stop.JourneyLocations);
  add(RoadReward::PvpChallenge, stop.PvpChallengeIds);
  return rewards;
}

/// Whoever has the card or the skin already is told what he got instead.
void GiveGift(Player& player, ResearcherReward& gift) {
  // Researchers name some kinds in their own way.
  const std::map<std::string, std::string_view> kinds{{"Skin", RewardType::CardCosmetic},
                                                      {"OmniBytes", RewardType::WildBytes}};
  const auto kind = kinds.find(gift.Type);
  const Reward offered{.Type = kind == kinds.end() ? gift.Type : std::string(kind->second),
                       .Amount = gift.Amount,
                       .Data = {.Ids = {int32_t(gift.Id)}}};
  const Reward given = Give(player, offered).RewardResult;
  if (given.Type == offered.Type) return;
  gift.Rebate = {EnumName(RewardType::ToCurrency(given.Type)), given.Amount};
}

/// Those for a card at its highest level are omnibytes, and named as such.
void GiveCardBytes(Player& player, MilestoneRewards& rewards) {
  std::erase_if(rewards.GrantCardBytes, [&](const GrantCardByte& bytes) {
    const Reward offered{.Type = std::string(RewardType::CardBytes),
                         .Amount = bytes.Amount,
                         .Data = {.Ids = {int32_t(bytes.CardId)}}};
    const Reward given = Give(player, offered).RewardResult;
    if (given.Type == offered.Type) return false;
    rewards.GrantCurrencies.push_back({EnumName(RewardType::ToCurrency(given.Type)), given.Amount});
    return true;
  });
}

/// Notes in them what came of bytes, packs and gifts.
void GiveAll(Player& player, MilestoneRewards& rewards) {
  for (const Reward& each : RewardsOf(rewards)) Give(player, each);
  GiveCardBytes(player, rewards);
  for (ResearcherReward& gift : rewards.ResearcherRewards) GiveGift(player, gift);
  for (ResearchPack& pack : rewards.ResearchPacks) OpenPack(player, pack);
}

/// Cards are researched by points alone; then they can be activated.
void ResearchCards(Player& player) {
  const auto points = player.Get<CheckPlayerMilestonesResponse>().CurrentResearchPoints;
  const auto cards = player.Get<GetClientCardsResponse>();
  for (const auto& [id, quota] : cards.Quotas) {
    const auto card = cards.PlayerCards.find(id);
    const bool isResearched = card != cards.PlayerCards.end() && card->second.Researched;
    if (!isResearched && quota.ResearchPoints <= points) DiscoverCard(player, id);
  }
}

/// Gives the contents of the stops that his points have reached, and notes them in the answer.
/// False: there were none.
bool ReachStops(Player& player, CheckPlayerMilestonesResponse& answer) {
  auto road = player.Get<CheckPlayerMilestonesResponse>();
  std::vector<PlayerMilestone> reached;
  for (PlayerMilestone& milestone : road.AllMilestones) {
    // The data may have moved it beyond his points since he reached it.
    if (milestone.Achieved || milestone.Quotas.ResearchPoints > road.CurrentResearchPoints)
      continue;
    milestone.Achieved = true;
    reached.push_back(milestone);
  }
  if (!reached.empty()) player.Set(road);
  for (const PlayerMilestone& stop : reached) {
    MilestoneRewards& given = answer.RewardsByMilestone[stop.Id] = stop.Rewards;
    GiveAll(player, given);
    answer.Achieved.push_back(stop);
  }
  if (!reached.empty()) ResearchCards(player);
  return !reached.empty();
}

/// What he has reached since he last asked is given, and told, this once.
CheckPlayerMilestonesResponse CheckMilestones(Player& player, const CheckPlayerMilestonesRequest&) {
  CheckPlayerMilestonesResponse answer;
  // Some of the rewards are research points, which may reach the next stop.
  while (ReachStops(player, answer)) {
  }
  const auto road = player.Get<CheckPlayerMilestonesResponse>();
  answer.AllMilestones = road.AllMilestones;
  answer.CurrentResearchPoints = road.CurrentResearchPoints;
  const auto cards = player.Get<GetClientCardsResponse>();
  for (PlayerMilestone& milestone : answer.AllMilestones) {
    for (ResearchPack& pack : milestone.Rewards.ResearchPacks) {
      pack.AllContentsOwned = OwnsAll(cards, pack);
    }
  }
  return answer;
}

const Service progression{DataFile{"progression.json"}, CheckMilestones};
}  // namespace
}  // namespace server
