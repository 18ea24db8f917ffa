/*
 * Turns the products of a shop answer into immutable, shared offers and answers questions about
 * the cosmetics among them. The three constructors copy through Share, and the cosmetic queries
 * walk the resulting lists.
 */
#include "protocol/shop/ShopInventory.h"

namespace {
template <class Product>
Offers<Product> Share(const std::vector<Product>& products) {
  Offers<Product> offers;
  // Copies the product, so an offer can outlive the response it came from.
  for (const Product& each : products) offers.push_back(std::make_shared<const Product>(each));
  return offers;
}
}  // namespace

ShopInventoryCards::ShopInventoryCards(const std::vector<CardShopProduct>& featuredCards)
    : FeaturedCards(Share(featuredCards)) {}

ShopInventoryEmotes::ShopInventoryEmotes(const std::vector<EmoteShopProduct>& emotes)
    : Emotes(Share(emotes)) {}

ShopInventoryCosmetics::ShopInventoryCosmetics(const std::vector<CardCosmeticPack>& packs,
                                               const std::vector<CardCosmeticSkin>& skins)
    : Packs(Share(packs)), Skins(Share(skins)) {}

Offers<CardCosmeticProduct> ShopInventoryCosmetics::GetShopProducts() const {
  Offers<CardCosmeticProduct> all(Packs.begin(), Packs.end());
  all.insert(all.end(), Skins.begin(), Skins.end());
  return all;
}

// Offers that are sold out count too, as Stock isn't looked at.
DateTime ShopInventoryCosmetics::GetClosestRefreshTimeUtc() const {
  std::vector<DateTime> times;
  for (const auto& offer : GetShopProducts()) times.push_back(offer->ShopSlot.RefreshTime);
  return DateTime::FirstAfter(DateTime::Min(), times);
}

// Skins aren't searched: an id that belongs to a skin alone gives false, just as an unknown one
// does.
bool ShopInventoryCosmetics::IsProductIdPack(uint32_t productId) const {
  return std::ranges::any_of(Packs, [&](const auto& pack) { return pack->Id == productId; });
}
