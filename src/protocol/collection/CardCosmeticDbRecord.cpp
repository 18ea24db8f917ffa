/*
 * Describes a catalogue skin for reflection and builds its sprite key and a readable dump.
 */
#include "protocol/collection/CardCosmeticDbRecord.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(CardCosmeticDbRecord, (),
                      (CosmeticId, CardId, SetId, AssetName, Name, Rarity, MaxFragments,
                       CanBePurchasedDirectly))
REGISTER_RECORD(CardCosmeticDbRecord);

// The brackets belong to the key: the skin's AssetName is chosen inside CosmeticCharacterStills.
std::string CardCosmeticDbRecord::GetSpriteAssetPath() const {
  return "CosmeticCharacterStills[" + AssetName + "]";
}

// Spreads over several lines and leaves out CanBePurchasedDirectly.
std::string CardCosmeticDbRecord::ToString() const {
  return fmt::format(
      "CosmeticId: {},\nCardId: {},\nSetId: {},\nAssetName: {},\nName: {},\nRarity: "
      "{},\nMaxFragments: {},",
      CosmeticId, CardId, SetId, AssetName, Name, Rarity, MaxFragments);
}
