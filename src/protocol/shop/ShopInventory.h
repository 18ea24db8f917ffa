#pragma once

#include <memory>

#include "protocol/shop/ShopCommands.h"

// What the shop has on its shelves. Offers are shared with the views that show them.

template <class Product>
using Offers = std::vector<std::shared_ptr<const Product>>;

class ShopInventoryCards {
 public:
  explicit ShopInventoryCards(const std::vector<CardShopProduct>& featuredCards);
  Offers<CardShopProduct> GetShopProducts() const { return FeaturedCards; }

  Offers<CardShopProduct> FeaturedCards;
};

class ShopInventoryCosmetics {
 public:
  ShopInventoryCosmetics(const std::vector<CardCosmeticPack>& packs,
                         const std::vector<CardCosmeticSkin>& skins);
  /// Packs first.
  Offers<CardCosmeticProduct> GetShopProducts() const;
  /// When the first offer is replaced; `DateTime::Max()`: there is none.
  DateTime GetClosestRefreshTimeUtc() const;
  bool IsProductIdPack(uint32_t productId) const;

  Offers<CardCosmeticPack> Packs;
  Offers<CardCosmeticSkin> Skins;
};

class ShopInventoryEmotes {
 public:
  explicit ShopInventoryEmotes(const std::vector<EmoteShopProduct>& emotes);

  Offers<EmoteShopProduct> Emotes;
};
