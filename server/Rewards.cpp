#include "server/Rewards.h"

#include <boost/json/value.hpp>

#include "protocol/collection/CardKinds.h"
#include "protocol/progression/RewardCommands.h"
#include "server/Balances.h"
#include "server/Player.h"

namespace json = boost::json;

namespace server {
namespace {
constexpr int32_t kCreditsForSkin = 50;

/// Changes a part of an answer without reading all of it.
template <class F>
void Change(Player& player, std::string_view answer, F change) {
  const json::value* known = player.Find(answer);
  if (!known || !known->is_object()) return;
  json::object fields = known->get_object();
  change(fields);
  player.Set(answer, fields);
}

json::object& CardOf(json::object& cards, uint32_t cardId) {
  json::value& card = cards["PlayerCards"].as_object()[std::to_string(cardId)];
  if (!card.is_object()) {
    card = {{"CardId", cardId}, {"Researched", false}, {"Activated", false},
            {"Bytes", 0},       {"Level", 0},          {"Unlocks", json::object()}};
  }
  return card.get_object();
}

/// Pros bring theirs ready to play.
bool IsSuperpower(const json::object& cards, uint32_t cardId) {
  return std::ranges::any_of(cards.at("Cards").as_array(), [&](const json::value& card) {
    return card.at("card_template_id").to_number<uint32_t>() == cardId &&
           card.at("card_type").to_number<int>() == int(CardType::Superpower);
  });
}

/// The first of them that he doesn't have; 0: he has all.
int32_t UnlockSkin(Player& player, const std::vector<int32_t>& ids) {
  int32_t unlocked = 0;
  Change(player, "GetAllCardCosmeticsResponse", [&](json::object& answer) {
    for (auto& ofCard : answer["Cosmetics"].as_object()["PlayerCardCosmetics"].as_object()) {
      for (json::value& each : ofCard.value().as_array()) {
        json::object& skin = each.as_object();
        const auto id = skin["Record"].as_object()["CosmeticId"].to_number<int32_t>();
        if (unlocked != 0 || skin["IsUnlocked"].as_bool() || std::ranges::count(ids, id) == 0) {
          continue;
        }
        skin["IsUnlocked"] = true;
        skin["NumFragments"] = skin["Record"].as_object()["MaxFragments"];
        unlocked = id;
      }
    }
  });
  return unlocked;
}
}  // namespace

void GiveBytes(Player& player, uint32_t cardId, int32_t amount) {
  Change(player, "GetClientCardsResponse", [&](json::object& cards) {
    json::value& bytes = CardOf(cards, cardId)["Bytes"];
    bytes = bytes.to_number<int64_t>() + amount;
  });
}

bool DiscoverCard(Player& player, uint32_t cardId) {
  bool isNew = false;
  Change(player, "GetClientCardsResponse", [&](json::object& cards) {
    json::object& card = CardOf(cards, cardId);
    isNew = !card["Researched"].as_bool();
    card["Researched"] = true;
    if (isNew && IsSuperpower(cards, cardId)) {
      card["Activated"] = true;
      card["Level"] = 1;
    }
  });
  if (!isNew) return false;
  Change(player, "PlayerCardListResponse",
         [&](json::object& lists) { lists["Discovered"].as_array().emplace_back(cardId); });
  return true;
}

void GiveResearchPoints(Player& player, int32_t amount) {
  Change(player, "CheckPlayerMilestonesResponse", [&](json::object& road) {
    json::value& points = road["CurrentResearchPoints"];
    points = points.to_number<int64_t>() + amount;
  });
}

RewardClaim Give(Player& player, const Reward& reward, const ClaimInfo& info) {
  RewardClaim claim{.Reward = reward, .RewardResult = reward};
  Reward& result = claim.RewardResult;
  std::vector<int32_t> ids = reward.Data.Ids;
  const auto card = info.CardId != 0 ? info.CardId : ids.empty() ? 0 : uint32_t(ids[0]);
  if (reward.Type == RewardType::CardBytes) {
    GiveBytes(player, card, reward.Amount);
    // Views look for the card in either place.
    result.Id = card;
    result.Data.Ids = {int32_t(card)};
  } else if (reward.Type == RewardType::Xp) {
    GiveResearchPoints(player, reward.Amount);
  } else if (reward.Type == RewardType::Card) {
    DiscoverCard(player, card);
  } else if (reward.Type == RewardType::Emote && !ids.empty()) {
    Change(player, "GetEmotesResponse", [&](json::object& answer) {
      json::value* emote = answer["Emotes"].as_object().if_contains(std::to_string(ids[0]));
      if (emote) emote->as_object()["Owned"] = true;
    });
  } else if (reward.Type == RewardType::CardCosmetic ||
             reward.Type == RewardType::CardLevelCardCosmetic) {
    // A card's first skin is the golden one, which comes with its levels.
    if (ids.empty()) ids = {int32_t(card) * 10 + 1};
    claim.ItemId = UnlockSkin(player, ids);
    if (claim.ItemId == 0) {
      result = {
          .Id = reward.Id, .Type = std::string(RewardType::Credits), .Amount = kCreditsForSkin};
      Earn(player, Currency::Premium, kCreditsForSkin);
    }
  } else {
    Earn(player, RewardType::ToCurrency(reward.Type), reward.Amount);
  }
  return claim;
}

}  // namespace server
