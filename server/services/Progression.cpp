#include <boost/json/value.hpp>

#include "engine/reflect/EnumName.h"
#include "protocol/collection/DeckCommands.h"
#include "protocol/progression/Journey.h"
#include "protocol/progression/Milestone.h"
#include "protocol/shop/Currency.h"
#include "server/Balances.h"
#include "server/Cards.h"
#include "server/Rewards.h"
#include "server/Service.h"

namespace json = boost::json;

namespace server {
namespace {

void GivePros(Player& player, const std::vector<int32_t>& pros) {
  const json::value* known = player.Find("GetProfessionalDatabaseResponse");
  if (pros.empty() || !known) return;
  json::object answer = known->as_object();
  for (const char* name : {"Discovered", "Purchased"}) {
    json::array& list = answer[name].as_array();
    for (int32_t pro : pros) {
      if (std::ranges::count(list, json::value(pro)) == 0) list.emplace_back(pro);
    }
  }
  player.Set("GetProfessionalDatabaseResponse", answer);
}

/// Modes of play go by the names of their types.
void OpenModes(Player& player, const std::vector<GameType>& types) {
  const json::value* known = player.Find("GetFeatureUnlocksResponse");
  if (types.empty() || !known) return;
  json::object answer = known->as_object();
  json::array& features = answer["Features"].as_array();
  for (GameType type : types) {
    const json::value name(EnumName(type));
    if (std::ranges::count(features, name) == 0) features.push_back(name);
  }
  player.Set("GetFeatureUnlocksResponse", answer);
}

/// At each place, the first challenge.
void OpenPlaces(Player& player, const std::vector<uint32_t>& locations) {
  if (locations.empty()) return;
  auto journey = player.Get<GetJourneyDataResponse>();
  for (uint32_t location : locations) {
    const auto first = std::ranges::find(*journey.Nodes, int32_t(location), &JourneyNode::Location);
    if (first == journey.Nodes->end()) continue;
    const auto known = std::ranges::find(*journey.PlayerNodes, first->Id, &PlayerJourneyNode::Id);
    if (known == journey.PlayerNodes->end()) journey.PlayerNodes->push_back({.Id = first->Id});
  }
  player.Set(journey);
}

void UnlockProDecks(Player& player, const std::vector<uint32_t>& ids) {
  if (ids.empty()) return;
  auto decks = player.Get<GetPlayerDecksResponse>();
  for (DeckModel& deck : *decks.Decks) {
    if (deck.DeckType == DeckType::Pro && std::ranges::count(ids, deck.Id) > 0)
      deck.Unlocked = true;
  }
  player.Set(decks);
}

void GiveResearcherReward(Player& player, const ResearcherReward& reward) {
  if (reward.Type == "Card") {
    DiscoverCard(player, reward.Id);
  } else if (reward.Type == "Skin") {
    Give(player,
         {.Type = std::string(RewardType::CardCosmetic), .Data = {.Ids = {int32_t(reward.Id)}}});
  } else {
    // Researchers say it their own way.
    const std::string type = reward.Type == "OmniBytes" ? "WildBytes" : reward.Type;
    Give(player, {.Type = type, .Amount = reward.Amount});
  }
}

void Give(Player& player, MilestoneRewards& rewards) {
  for (const GrantCurrency& each : rewards.GrantCurrencies) {
    Earn(player, ParseCurrency(each.CurrencyType), each.Amount);
  }
  for (const GrantCardByte& each : rewards.GrantCardBytes) {
    GiveBytes(player, each.CardId, each.Amount);
  }
  for (const ResearcherReward& each : rewards.ResearcherRewards) GiveResearcherReward(player, each);
  for (ResearchPack& pack : rewards.ResearchPacks) OpenPack(player, pack);
  GivePros(player, rewards.GrantPros);
  UnlockProDecks(player, rewards.ProDeckIds);
  OpenModes(player, rewards.GrantGameTypes);
  OpenPlaces(player, rewards.JourneyLocations);
}

/// What he has reached since he asked last is given, and told, this once.
CheckPlayerMilestonesResponse CheckMilestones(Player& player, const CheckPlayerMilestonesRequest&) {
  auto road = player.Get<CheckPlayerMilestonesResponse>();
  CheckPlayerMilestonesResponse answer;
  bool changed = false;
  for (PlayerMilestone& milestone : road.AllMilestones) {
    const bool isReached = milestone.Quotas.ResearchPoints <= road.CurrentResearchPoints;
    // A newcomer finds the road as others have left it.
    if (isReached == std::exchange(milestone.Achieved, isReached)) continue;
    changed = true;
    if (isReached) answer.Achieved.push_back(milestone);
  }
  if (changed) player.Set(road);
  for (const PlayerMilestone& reached : answer.Achieved) {
    MilestoneRewards& given = answer.RewardsByMilestone[reached.Id] = reached.Rewards;
    Give(player, given);
  }
  answer.AllMilestones = std::move(road.AllMilestones);
  const auto cards = player.Get<GetClientCardsResponse>();
  for (PlayerMilestone& milestone : answer.AllMilestones) {
    for (ResearchPack& pack : milestone.Rewards.ResearchPacks) {
      pack.AllContentsOwned = OwnsAll(cards, pack);
    }
  }
  // Some rewards bring more of them.
  answer.CurrentResearchPoints = player.Find("CheckPlayerMilestonesResponse")
                                     ->at("CurrentResearchPoints")
                                     .to_number<uint32_t>();
  return answer;
}

const Service progression{DataFile{"progression.json"}, CheckMilestones};
}  // namespace
}  // namespace server
