#pragma once

#include <cstdint>
#include <string>

/// A card's skin as it stands in the catalogue. 0 is the card's default look.
struct CardCosmeticDbRecord {
  int32_t CosmeticId = 0;
  int32_t CardId = 0;
  int32_t SetId = 0;  ///< 0 or less: in none
  std::string AssetName;
  std::string Name;
  int32_t Rarity = 0;
  int32_t MaxFragments = 0;
  bool CanBePurchasedDirectly = false;

  bool IsDefault() const { return CardId > 0 && CosmeticId == 0; }
  /// "CosmeticCharacterStills[Volt_Night]"
  std::string GetSpriteAssetPath() const;
  std::string ToString() const;
};
