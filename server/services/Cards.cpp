/*
 * Activates cards, raises their levels and opens packs, for the client's requests and for other
 * services. Activate and LevelUp check the request and take the price, then hand over to
 * ActivateCard and LevelUpCard, which charge nothing. Both of these end in Rise, which writes the
 * new level and gives its rewards. The handlers work on copies of GetClientCardsResponse, so a
 * change counts only after Set, and a copy is out of date once a helper has changed the player's.
 */
#include "server/services/Cards.h"

#include <boost/json/serialize.hpp>
#include <boost/json/value.hpp>

#include "engine/reflect/EnumName.h"
#include "protocol/progression/Milestone.h"
#include "protocol/progression/RewardCommands.h"
#include "protocol/shop/Currency.h"
#include "server/Balances.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/services/Missions.h"

namespace server {
namespace {

// The pointer reaches into the given answer and holds only as long as that does. Null means that
// the catalogue has no such card.
const CardDbRecord* FindCard(const GetClientCardsResponse& cards, uint32_t id) {
  const auto found = std::ranges::find(*cards.Cards, int32_t(id), &CardDbRecord::card_template_id);
  return found != cards.Cards->end() ? &*found : nullptr;
}

/// The card reaches its next level and gives all that it brings. Superpowers don't count for their
/// class.
std::vector<RewardClaim> Rise(Player& player, uint32_t id) {
  // The card, the level and its rewards below all point into this copy. It outlives the loop, so
  // rewards that change the player's cards can't pull the list away from under it.
  auto cards = player.Get<GetClientCardsResponse>();
  const CardDbRecord* card = FindCard(cards, id);
  const CardLevelData* level = NextLevel(cards, id);
  if (!card || !level) return {};
  const std::vector<Reward>& rewards = level->CardLevelRewards.GetRewards(card->card_type);
  cards.PlayerCards[id].Level = level->Level;
  if (card->card_type != CardType::Superpower) ++cards.CardClassLevels[card->card_class];
  // Rewards may change cards, too.
  player.Set(cards);
  GiveResearchPoints(player, int32_t(level->ResearchPointsAwarded));
  std::vector<RewardClaim> claims;
  for (const Reward& reward : rewards) claims.push_back(Give(player, reward, {.CardId = id}));
  return claims;
}

// Credits pay CreditCost, activation currency and tokens pay ActivationCost, and any other
// currency is refused. Payment is the last check, so a card that is unknown or already active
// costs nothing.
ActivateCardResponse Activate(Player& player, const ActivateCardRequest& request) {
  const uint32_t id = request.CardTemplateId;
  auto cards = player.Get<GetClientCardsResponse>();
  const CardDbRecord* card = FindCard(cards, id);
  const auto refuse = [&](const char* why) {
    return ActivateCardResponse{.PlayerCardData = {.CardId = id}, .Error = why};
  };
  if (!card || !cards.PlayerCards[id].Researched) return refuse("CardNotResearched");
  if (cards.PlayerCards[id].Activated) return refuse("CardAlreadyActivated");
  const Currency currency = ParseCurrency(request.CurrencyType);
  uint32_t price = card->ActivationCost;
  if (currency == Currency::Premium) {
    price = card->CreditCost;
  } else if (currency != Currency::Activation && currency != Currency::Token) {
    return refuse("WrongCurrency");
  }
  if (!Pay(player, currency, int32_t(price))) return refuse("NotEnoughCurrency");
  ActivateCard(player, id);
  // Read anew, since the copy above is from before the activation.
  return {.PlayerCardData = player.Get<GetClientCardsResponse>().PlayerCards[id]};
}

IncrementCardLevelResponse LevelUp(Player& player, const IncrementCardLevelRequest& request) {
  const uint32_t id = request.CardTemplateId;
  auto cards = player.Get<GetClientCardsResponse>();
  const CardDbRecord* card = FindCard(cards, id);
  const auto refuse = [&](const char* why) {
    return IncrementCardLevelResponse{
        .Result = {OperationResultType::OperationResultGenericError, why},
        .PlayerCardData = {.CardId = id}};
  };
  if (!card || !cards.PlayerCards[id].Activated) return refuse("CardNotActivated");
  // This is the row of the level to be reached: a card at level 3 pays the bytes and the juice of
  // row 4.
  const CardLevelData* next = NextLevel(cards, id);
  if (!next) return refuse("HighestLevel");
  if (cards.PlayerCards[id].Bytes < next->BytesRequired) return refuse("NotEnoughBytes");
  if (!Pay(player, Currency::Tavo, int32_t(next->JuiceRequired)))
    return refuse("NotEnoughCurrency");

  // A negative gift takes the bytes away: 50 required are given as -50. This comes after Pay, so
  // whoever lacks the currency keeps his bytes.
  GiveBytes(player, id, -int32_t(next->BytesRequired));
  IncrementCardLevelResponse answer{.RewardClaims = LevelUpCard(player, id)};
  answer.PlayerCardData = player.Get<GetClientCardsResponse>().PlayerCards[id];
  return answer;
}

GetClientCardsResponse GetOwnCards(Player& player, const GetClientCardsRequest&) {
  return CardsOf(player);
}

const Service cards{DataFile{"cards.json", "GetClientCardsResponse"},
                    DataFile{"card-list.json", "PlayerCardListResponse"}, GetOwnCards, Activate,
                    LevelUp};
}  // namespace

GetClientCardsResponse CardsOf(const Player& player) {
  auto cards = player.Get<GetClientCardsResponse>();
  // Only the catalogue is replaced. Levels, bytes and activations stay as the player has them. The
  // data has to hold this answer with its "Cards", which the lookup takes for granted.
  FromJson(boost::json::serialize(player.Data().Find("GetClientCardsResponse")->at("Cards")),
           cards.Cards);
  return cards;
}

const CardLevelData* NextLevel(const GetClientCardsResponse& cards, uint32_t cardId) {
  const auto copy = cards.PlayerCards.find(cardId);
  // A card that he has no copy of counts as level 0, so its next level is 1. At level 4 the search
  // is for 5, and a table that ends at 4 gives null.
  const uint32_t level = copy != cards.PlayerCards.end() ? copy->second.Level : 0;
  const auto next = std::ranges::find(cards.CardLevels, level + 1, &CardLevelData::Level);
  return next != cards.CardLevels.end() ? &*next : nullptr;
}

bool ActivateCard(Player& player, uint32_t cardId) {
  // This goes before the copy is taken, which would otherwise lack what the discovery changed.
  const bool isNew = DiscoverCard(player, cardId);
  auto cards = player.Get<GetClientCardsResponse>();
  // Superpowers are ready to play as soon as they are known.
  if (std::exchange(cards.PlayerCards[cardId].Activated, true)) return isNew;
  // Rise reads the player's cards again and stores them itself, so the activation has to be there
  // first or it would be lost.
  player.Set(cards);
  Rise(player, cardId);
  auto list = player.Get<PlayerCardListResponse>();
  list.Purchased.push_back(cardId);
  list.PurchasedDateTimes[cardId] = DateTime::UtcNow();
  player.Set(list);
  return true;
}

std::vector<RewardClaim> LevelUpCard(Player& player, uint32_t cardId) {
  CountForMissions(player, Deed::CardLevel);
  return Rise(player, cardId);
}

bool OwnsAll(const GetClientCardsResponse& cards, const ResearchPack& pack) {
  // A card that is known but not activated doesn't count. A pack without cards counts as owned.
  return std::ranges::all_of(pack.Contents.CardIds, [&](uint32_t id) {
    const auto card = cards.PlayerCards.find(id);
    return card != cards.PlayerCards.end() && card->second.Activated;
  });
}

void OpenPack(Player& player, ResearchPack& pack) {
  for (uint32_t card : pack.Contents.CardIds) {
    pack.Result = {.CardId = card};
    // The first card that is new to him ends it. Of cards 5 and 9, with 5 owned, 9 is activated
    // and stays in the result. With both owned, the result still names 9, and bytes go to that
    // one.
    if (ActivateCard(player, card)) return;
  }
  // A part of the price comes back. What was a present becomes bytes of its card.
  const Currency rebate = pack.Cost != 0 ? Currency::Token : Currency::CardByte;
  const RewardClaim claim = Give(player, {.Type = RewardType::FromCurrency(rebate),
                                          .Amount = int32_t(pack.RebateAmount),
                                          .Data = {.Ids = {int32_t(pack.Result.CardId)}}});
  // The name comes from the claim and not from the rebate asked for, so it tells what Give
  // reports.
  pack.Result.RebateType = EnumName(RewardType::ToCurrency(claim.RewardResult.Type));
}

}  // namespace server
