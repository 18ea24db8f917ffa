#pragma once

#include <memory>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/shop/ShopCommands.h"

class BusyGroup;
class CosmeticShopItemView;
class Graphic;
class Image;
class OverlayScreen;
class PurchaseCostText;
class Text;

/// Shows a skin that the player has bought, large and with its own celebration, as soon as he is
/// there to see it.
void CelebrateSkin(const Component& context, std::shared_ptr<const CardCosmeticProduct> offer);

/// What the two screens that sell skins have in common: the offer on a large banner, how many skins
/// of each rarity it gives, and its price, with the player's credits raised above. While the server
/// is asked, nothing on it can be tapped. Template: `Shop/Skins/Offer`.
class CosmeticOfferPayload : public Component, public ICoversMenu {
 public:
  void OnClickBuy();
  void OnClickClose();
  void Close() override { OnClickClose(); }

  void Enabled() override;

 protected:
  using Offer = std::shared_ptr<const CardCosmeticProduct>;

  void Open(Offer offer);
  /// The same as it is now, maybe at another price. Null: it is gone, or his.
  virtual Offer Latest() const = 0;
  /// What only one of them says about it.
  virtual void Describe() {}
  /// The purchase is over: it closes even though its buttons still wait.
  void Finish();
  /// Asks the server; the player can pay.
  virtual void Purchase() = 0;

  Offer _shopProduct;
  Ref<BusyGroup> _buttons;
  Ref<Text> _titleText;
  Ref<Image> _bannerImg = MayBeMissing;

 private:
  /// The latest; without one it closes.
  void ShowOffer();
  void ShowBannerArt();
  void ShowRarities();
  int CountOf(int rarity) const;
  void ShowPrice();

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<CosmeticShopItemView> _topBanner;
  std::vector<Ref<Graphic>> _mainColorElements, _highlightColorElements;
  Ref<PurchaseCostText> _textBuy;
  // By rarity.
  std::vector<Ref<Object>> _rarityCounterRoots;
  std::vector<Ref<Text>> _rarityNames, _rarityTexts;

  BOOST_DESCRIBE_CLASS(CosmeticOfferPayload, (Component), (OnClickBuy, OnClickClose),
                       (_buttons, _titleText, _bannerImg),
                       (_screen, _topBanner, _mainColorElements, _highlightColorElements, _textBuy,
                        _rarityCounterRoots, _rarityNames, _rarityTexts))
};

/// An offer of the shop: a pack, or a skin. What was bought is opened skin by skin; only the skin
/// of the day is celebrated in its inspector.
class CosmeticPackPayload : public CosmeticOfferPayload {
 public:
  /// Opens it.
  void Initialize(Offer dataIn);

 private:
  Offer Latest() const override;
  void Describe() override;
  void Purchase() override;
  /// Skins are for friends, whom the player may not have yet.
  void ShowWearer(int32_t cosmeticId);
  void ShowWhoIsMissing(const std::vector<int32_t>& cosmeticIds);

  // Each is hidden with its parent.
  Ref<Text> _descriptionText, _originalCostText;

  BOOST_DESCRIBE_CLASS(CosmeticPackPayload, (CosmeticOfferPayload), (), (),
                       (_descriptionText, _originalCostText))
};

/// A skin from a card's list of skins, for credits, whether the shop has it today or not.
class TapToBuyCosmeticPayload : public CosmeticOfferPayload {
 public:
  /// Opens it.
  void Initialize(const CosmeticPlayerInfo& cosmeticInfo);

 private:
  static Offer OfferOf(const CosmeticPlayerInfo& cosmeticInfo);
  Offer Latest() const override;
  void Purchase() override;

  BOOST_DESCRIBE_CLASS(TapToBuyCosmeticPayload, (CosmeticOfferPayload), (), (), ())
};
