#pragma once

#include <optional>

#include "engine/ui/touch/CostlyClick.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/PriceElements.h"

class Button;
class Image;
class Text;

// The buttons on a card that has a price. Red digits say that the player has too little, and a tap
// then leads to where he gets more. While the server is asked, the sun turns in place of the price;
// when the purchase fails the price is back.

/// Buys the shop's offer of the subject above: the card's next level, or the card itself. It is
/// hidden once there is nothing left to buy. Template: `Shop/Cards/BuyButton`.
class PurchaseCardButtonV2 : public DataObserver<ShopProductDataElement>, public CostlyClick {
 public:
  void OnClick();
  /// The offer can be tapped again, unless it is the player's.
  void Refresh();

 private:
  void ObserverAwake() override;
  void UpdateState() override;
  void LevelUpCard();
  void PurchaseCard();
  /// False: he can't pay, and is told so.
  bool BeginPurchase();
  void OfferMissingCurrency();
  void EndPurchase(bool isBought);
  void SetState(PurchaseState state);

  // Set in the template. Materials are text styles, for their outlines.
  Ref<Button> _button;
  Ref<Text> _buttonText;
  std::string _purchasableMaterial;
  Color _purchasableColor;
  std::string _cantAffordMaterial;
  Color _cantAffordColor;
  Ref<Image> _loadingIndicator;

  BOOST_DESCRIBE_CLASS(PurchaseCardButtonV2, (DataObserver<ShopProductDataElement>),
                       (OnClick, Refresh), (),
                       (_dataTag, _button, _buttonText, _purchasableMaterial, _purchasableColor,
                        _cantAffordMaterial, _cantAffordColor, _loadingIndicator))
};

/// Activates the card of the subject above for its price. It is grey while that isn't for sale, and
/// removes itself when the player owns it. Template: `Shop/Cards/ActivateButton`.
class ActivateCardButton : public DataObserver<ProductPriceDataElement>, public CostlyClick {
 public:
  void OnClick();

 private:
  void ObserverAwake() override;
  void UpdateState() override;
  void PurchaseCard();
  void FinishPurchase();

  // Set in the template.
  Ref<Text> _priceText;
  Ref<Image> _loadingIndicator;
  Color _cantAffordColor{1, 0, 0, 1};
  std::string _cantAffordMaterial;

  std::optional<Color> _originalColor;

  BOOST_DESCRIBE_CLASS(ActivateCardButton, (DataObserver<ProductPriceDataElement>), (OnClick), (),
                       (_dataTag, _priceText, _loadingIndicator, _cantAffordColor,
                        _cantAffordMaterial))
};
