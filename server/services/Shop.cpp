/*
 * Sells card levels and card packs. Its requests go through CardShop, which refills both shelves
 * from the player's cards, prices what is in stock and stores the result. A purchase from a shelf
 * works on the returned copy: Sell takes the price and lowers the stock there, and the caller has
 * to store it. Packs have no stock; they are filtered by research points and paid for directly.
 */
#include "protocol/progression/Milestone.h"
#include "server/Balances.h"
#include "server/Service.h"
#include "server/services/Cards.h"
#include "server/services/Offers.h"

namespace server {
namespace {

GetShopInventoryCardsResponse CardShop(Player& player) {
  const auto cards = player.Get<GetClientCardsResponse>();
  // Points into `cards`, which has to outlive it unchanged.
  std::map<int32_t, const CardDbRecord*> records;
  Supply levels, activations;
  for (const CardDbRecord& record : cards.Cards.value()) {
    const int32_t id = record.card_template_id;
    const auto card = cards.PlayerCards.find(uint32_t(id));
    if (card == cards.PlayerCards.end() || record.card_type == CardType::Superpower) continue;
    records[id] = &record;
    // An activated card is done with on one shelf and stands on the other, as wanted while it has
    // a next level and as owned at its highest. A card that is merely researched can be activated;
    // one that is neither is on no shelf.
    if (card->second.Activated) {
      activations.owned.insert(id);
      (NextLevel(cards, uint32_t(id)) ? levels.wanted : levels.owned).insert(id);
    } else if (card->second.Researched) {
      activations.wanted.insert(id);
    }
  }

  auto shop = player.Get<GetShopInventoryCardsResponse>();
  FillShelf(shop.FeaturedCardsLevelUp, &CardShopProduct::CardId, levels, kDay);
  FillShelf(shop.FeaturedCardsActivate, &CardShopProduct::CardId, activations, kDay);
  for (auto* offers : {&shop.FeaturedCardsLevelUp, &shop.FeaturedCardsActivate}) {
    for (CardShopProduct& offer : *offers) {
      // An empty slot may hold the id 0 or a card at its highest level, for which the lookups
      // below would give null.
      if (offer.ShopSlot.Stock == 0) continue;
      const CardDbRecord& record = *records[offer.CardId];
      const CardLevelData& next = *NextLevel(cards, uint32_t(offer.CardId));
      offer.DisplayData.Name = record.name;
      offer.LevelOffer = next.Level;
      // Level 1 is the activation itself and has its price on the card's record; later levels cost
      // what the level's data say.
      offer.Cost = next.Level == 1 ? record.ActivationCost : next.JuiceRequired;
      offer.OriginalCost = offer.Cost;
    }
  }
  for (ResearchPack& pack : shop.CardPacks.value()) pack.AllContentsOwned = OwnsAll(cards, pack);
  player.Set(shop);
  return shop;
}

/// Packs are sold once he has reached the stop of the road that brings their cards.
void KeepReachedPacks(const Player& player, std::vector<ResearchPack>& packs) {
  const auto points = player.Get<CheckPlayerMilestonesResponse>().CurrentResearchPoints;
  const auto quotas = player.Get<GetClientCardsResponse>().Quotas;
  std::erase_if(packs, [&](const ResearchPack& pack) {
    // The first card stands for the whole pack, so the list mustn't be empty. A pack whose first
    // card has no quota is kept.
    const auto quota = quotas.find(pack.Contents.CardIds.front());
    return quota != quotas.end() && quota->second.ResearchPoints > points;
  });
}

GetShopInventoryCardsResponse GetCards(Player& player, const GetShopInventoryCardsRequest&) {
  auto shop = CardShop(player);
  // CardShop has already stored the shop, so the packs dropped here come back once he has the
  // points.
  KeepReachedPacks(player, shop.CardPacks.value());
  return shop;
}
RefreshCardLevelShopResponse RefreshLevels(Player& player, const RefreshCardLevelShopRequest&) {
  return {.RefreshedCardsLevelUp = CardShop(player).FeaturedCardsLevelUp};
}

PurchaseShopContentCardLevelResponse BuyLevel(Player& player,
                                              const PurchaseShopContentCardLevelRequest& request) {
  PurchaseShopContentCardLevelResponse answer;
  answer.ProductId = request.ProductId;
  // Refilling comes first: an offer whose time is over gets a new Uuid, and the request for the
  // old one then finds nothing.
  auto shop = CardShop(player);
  CardShopProduct* offer = FindOffer(shop.FeaturedCardsLevelUp, request);
  if (!Sell(player, offer, answer)) return answer;
  // Keeps the lowered stock, which so far is in this copy alone.
  player.Set(shop);
  answer.CardId = uint32_t(offer->CardId);
  LevelUpCard(player, answer.CardId);
  // Read after the level has risen, so the answer tells the new state.
  const PlayerCardData card = player.Get<GetClientCardsResponse>().PlayerCards[answer.CardId];
  answer.Level = card.Level;
  answer.Bytes = card.Bytes;
  answer.Unlocks = card.Unlocks;
  return answer;
}

PurchaseShopContentCardPackResponse BuyPack(Player& player,
                                            const PurchaseShopContentCardPackRequest& request) {
  PurchaseShopContentCardPackResponse answer;
  ResearchPack& pack = answer.ResearchPack;
  // Set before the search, so that a refusal names the pack as well.
  pack.Id = answer.ProductId = request.PackId;
  auto shop = CardShop(player);
  KeepReachedPacks(player, shop.CardPacks.value());
  const auto found = std::ranges::find(*shop.CardPacks, request.PackId, &ResearchPack::Id);
  if (found == shop.CardPacks->end()) {
    answer.Result = PurchaseShopContentResultInvalidPurchase;
    return answer;
  }
  pack = *found;
  answer.Cost = pack.Cost;
  answer.Currency = Currency::Token;
  if (!Pay(player, answer.Currency, int32_t(pack.Cost))) {
    answer.Result = PurchaseShopContentResultInsufficientCurrency;
    return answer;
  }
  OpenPack(player, pack);
  // The cards are read anew, because opening the pack may have completed what he owns of it.
  pack.AllContentsOwned = OwnsAll(player.Get<GetClientCardsResponse>(), pack);
  return answer;
}

const Service shop{DataFile{"shop.json"}, GetCards, RefreshLevels, BuyLevel, BuyPack};
}  // namespace

bool Sell(Player& player, ShopProduct* offer, PurchaseShopContentResponse& answer) {
  if (!offer) {
    answer.Result = PurchaseShopContentResultInvalidPurchase;
    return false;
  }
  answer.Cost = offer->Cost;
  answer.Currency = offer->Currency;
  // Tested before Pay, so nothing is charged for what is sold out.
  if (!offer->IsAvailableForPurchase) {
    answer.Result = PurchaseShopContentResultOutOfStock;
  } else if (!Pay(player, offer->Currency, int32_t(offer->Cost))) {
    answer.Result = PurchaseShopContentResultInsufficientCurrency;
  } else {
    --offer->ShopSlot.Stock;
  }
  // Success isn't set here but is what the answer starts with, so callers have to pass a fresh
  // one.
  return answer.Result == PurchaseShopContentResultSuccess;
}

}  // namespace server
