#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/device/DateTime.h"
#include "protocol/shop/Currency.h"

/// What is sold for the game's own currencies, as `ShopProduct::ProductType` has it.
namespace ShopProductType {
inline constexpr std::string_view CardCosmeticPack = "CardCosmeticPack";
inline constexpr std::string_view CardCosmeticSkin = "CardCosmeticSkin";
inline constexpr std::string_view Emote = "Emote";
}  // namespace ShopProductType

/// How an offer wants to be shown.
namespace ShopDisplayType {
inline constexpr std::string_view Standard = "Standard";
inline constexpr std::string_view Themed = "Themed";
inline constexpr std::string_view Featured = "Featured";
inline constexpr std::string_view Free = "Free";
inline constexpr std::string_view Skin = "Skin";
}  // namespace ShopDisplayType

struct DisplayData {
  std::string Name;
  std::string Subtitle;
  std::string Description;
  std::string AssetKey;
  std::string MainColorHex;
  std::string HighlightColorHex;
  std::string DisplayType;  ///< as in `ShopDisplayType`
  std::vector<int32_t> ContentIds;
};

/// The place on the shelf where an offer lies until its time is over.
struct ShopSlot {
  uint32_t Id = 0;
  std::string Type;
  std::string Position;
  uint32_t Stock = 0;  ///< 0: sold out
  DateTime RefreshTime;
};

struct ShopProduct {
  std::string Uuid;  ///< of this very offer; the same product may come again
  uint32_t Id = 0;
  uint32_t Cost = 0;
  uint32_t OriginalCost = 0;  ///< before a discount
  ::Currency Currency = ::Currency::Unknown;
  std::string ProductType;  ///< as in `ShopProductType`
  ::DisplayData DisplayData;
  ::ShopSlot ShopSlot;
  bool IsAvailableForPurchase = false;
};

/// Something that gives skins.
struct CardCosmeticProduct : ShopProduct {
  virtual ~CardCosmeticProduct() = default;
  /// Those that are known beforehand.
  virtual std::vector<int32_t> CosmeticIds() const = 0;

  bool HasCosmeticIds() const { return !CosmeticIds().empty(); }
  bool ContainsCosmeticId(int32_t cosmeticId) const {
    return std::ranges::count(CosmeticIds(), cosmeticId) > 0;
  }
  std::optional<int32_t> GetCosmeticId() const {
    return HasCosmeticIds() ? std::optional(CosmeticIds().front()) : std::nullopt;
  }
};

struct CardCosmeticSkin : CardCosmeticProduct {
  int32_t CosmeticId = 0;

  std::vector<int32_t> CosmeticIds() const override { return {CosmeticId}; }
};

/// How many skins of a rarity are drawn.
struct CardCosmeticPackDraw {
  int32_t Rarity = 0;
  int32_t Count = 0;
};
struct CardCosmeticCalculatedPack {
  int32_t CosmeticId = 0;
  int32_t NumFragments = 0;
};
struct CardCosmeticPack : CardCosmeticProduct {
  std::vector<CardCosmeticPackDraw> PackDraws;
  std::vector<CardCosmeticCalculatedPack> CalculatedPacks;

  std::vector<int32_t> CosmeticIds() const override;
};

/// A card to activate, or its next level.
struct CardShopProduct : ShopProduct {
  int32_t CardId = 0;       ///< 0: the slot is empty
  uint32_t LevelOffer = 0;  ///< that the card gets
};

struct EmoteShopProduct : ShopProduct {
  int32_t EmoteId = 0;
};
