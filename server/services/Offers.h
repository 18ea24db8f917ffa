#pragma once

#include <algorithm>
#include <set>

#include "protocol/shop/ShopCommands.h"
#include "server/Days.h"

namespace server {
class Player;

// The shop's shelves, for the services that sell from them.

/// Takes the price, and one piece off the shelf. False: the answer says why not.
bool Sell(Player& player, ShopProduct* offer, PurchaseShopContentResponse& answer);

/// Null when it has been replaced since the player saw it.
template <class Offer>
Offer* FindOffer(std::vector<Offer>& offers, const PurchaseShopContentRequest& request) {
  const auto found = std::ranges::find(offers, request.Uuid, &ShopProduct::Uuid);
  return found != offers.end() && found->Id == request.ProductId ? &*found : nullptr;
}

/// What there is to sell to a player, by id.
struct Supply {
  std::set<int32_t> wanted;
  std::set<int32_t> owned;
};

/// When the time of an offer is over, its slot gets the next thing that the player wants. The same
/// happens when the player can't use what lies there; what he has got meanwhile is sold out.
template <class Shelf, class Offer>
void FillShelf(Shelf&& offers, int32_t Offer::*content, const Supply& supply, TimeSpan period) {
  for (Offer& offer : offers) {
    ShopSlot& slot = offer.ShopSlot;
    int32_t& id = offer.*content;
    const bool isOver = IsOver(slot.RefreshTime, period);
    if (isOver || !(supply.owned.contains(id) || supply.wanted.contains(id))) {
      std::set<int32_t> free = supply.wanted;
      // When there is nothing else, the same thing stays for another period.
      for (const Offer& other : offers) {
        if (&other != &offer) free.erase(other.*content);
      }
      const auto next = free.upper_bound(id);
      id = next != free.end() ? *next : free.empty() ? 0 : *free.begin();
      slot.Stock = id != 0;
      slot.RefreshTime = NextEnd(slot.RefreshTime, period);
      offer.Uuid = fmt::format("{}-{}-{}", slot.Position, id, slot.RefreshTime.ToUnixSeconds());
    }
    if (supply.owned.contains(id)) slot.Stock = 0;
    offer.IsAvailableForPurchase = slot.Stock != 0;
  }
}

}  // namespace server
