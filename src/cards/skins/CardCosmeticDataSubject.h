#pragma once

#include "cards/card/CardDataSubject.h"
#include "cards/card/DynamicCardCosmeticContainer.h"
#include "protocol/collection/CosmeticPlayerInfo.h"

struct CosmeticPurchased;
struct UnseenCosmeticsUpdated;

/// The picture of a card in a skin. That of its default look is the card's own.
std::string StillKeyOf(const CardCosmeticDbRecord& skin, const CardDbRecord& card);

/// The data of a skin's tile. Untagged: the card that wears it, its still, and as title its name
/// without the card's. Then "CardID", "CosmeticID", "Rarity", "Set", "Locked", "Equipped", "Scale",
/// "New"; "OnSale", "ShowPrice", "ShowDiscountPrice", "Price", "CanAfford", and while the shop has
/// it "OriginalPrice" and "DiscountPercent". It follows purchases, the offers and the player's
/// balance.
class CardCosmeticDataSubject : public CardDataSubject, public ICosmeticSubject {
 public:
  /// As soon as the cards are loaded.
  void ParseData(const CosmeticPlayerInfo& cosmeticInfo) override;

  /// For a list that knows better than the choice for everywhere. It holds for later skins too.
  void SetEquipped(bool equipped);

  // 0 before there is a skin.
  int32_t CardID() const;
  int32_t CosmeticID() const;
  // These fail then.
  int32_t Rarity() const;
  int32_t SetID() const;
  std::string Name() const;
  bool Equipped() const;

  FilterValue FilterStage(FilterType stageType) const override;

  void Started() override;

 private:
  void Publish();
  void PublishPrice();
  void OnSkinPurchased(const CosmeticPurchased& event);
  void OnUnseen(const UnseenCosmeticsUpdated& event);
  void RefreshPrice();

  CosmeticPlayerInfo _cachedCosmeticInfo;
  std::optional<bool> _equipped;

  BOOST_DESCRIBE_CLASS(CardCosmeticDataSubject, (CardDataSubject), (), (), ())
};
