/*
 * Describes the products on sale to the reflection layer and lists the skins that a cosmetic pack
 * names beforehand.
 */
#include "protocol/shop/ShopProduct.h"

#include "engine/reflect/Register.h"

// Skins and packs give ShopProduct as their base and pass over CardCosmeticProduct, which lies
// between them but has no fields of its own.
BOOST_DESCRIBE_STRUCT(DisplayData, (),
                      (Name, Subtitle, Description, AssetKey, MainColorHex, HighlightColorHex,
                       DisplayType, ContentIds))
BOOST_DESCRIBE_STRUCT(ShopSlot, (), (Id, Type, Position, Stock, RefreshTime))
BOOST_DESCRIBE_STRUCT(ShopProduct, (),
                      (Uuid, Id, Cost, OriginalCost, Currency, ProductType, DisplayData, ShopSlot,
                       IsAvailableForPurchase))
BOOST_DESCRIBE_STRUCT(CardCosmeticSkin, (ShopProduct), (CosmeticId))
BOOST_DESCRIBE_STRUCT(CardCosmeticPackDraw, (), (Rarity, Count))
BOOST_DESCRIBE_STRUCT(CardCosmeticCalculatedPack, (), (CosmeticId, NumFragments))
BOOST_DESCRIBE_STRUCT(CardCosmeticPack, (ShopProduct), (PackDraws, CalculatedPacks))
BOOST_DESCRIBE_STRUCT(CardShopProduct, (ShopProduct), (CardId, LevelOffer))
BOOST_DESCRIBE_STRUCT(EmoteShopProduct, (ShopProduct), (EmoteId))
REGISTER_RECORD(DisplayData);
REGISTER_RECORD(ShopSlot);
REGISTER_RECORD(ShopProduct);
REGISTER_RECORD(CardCosmeticSkin);
REGISTER_RECORD(CardCosmeticPackDraw);
REGISTER_RECORD(CardCosmeticCalculatedPack);
REGISTER_RECORD(CardCosmeticPack);
REGISTER_RECORD(CardShopProduct);
REGISTER_RECORD(EmoteShopProduct);

// Takes the ids in the order of CalculatedPacks and keeps duplicates: entries for 4, 9 and 4 give
// 4, 9, 4. Without entries the list is empty, and HasCosmeticIds is false.
std::vector<int32_t> CardCosmeticPack::CosmeticIds() const {
  std::vector<int32_t> ids;
  for (const CardCosmeticCalculatedPack& each : CalculatedPacks) ids.push_back(each.CosmeticId);
  return ids;
}
