#pragma once

#include "ui/binding/DataObserver.h"
#include "ui/binding/PriceElements.h"

class Image;
class Text;

// What things cost, and whether the player can have them now. The templates `Shop/Price...` have
// them on their plates.

/// What price observers have in common: a plate whose colour tells whether the offer is to be had.
class PriceObserver : public DataObserver<ProductPriceDataElement> {
 public:
  void LanguageChanged() override { Redraw(); }

 protected:
  PriceObserver(Color available, Color unavailable)
      : _availableColor(available), _unavailableColor(unavailable) {}

  const PurchaseParams& Price() const { return TypedData()->PurchaseParams(); }
  /// `isDim`: the words are grey, and need no outline.
  void Write(Text& text, const std::string& words, bool isDim = false);
  void WriteOwned(Text& text);
  void Tint(Image* banner, bool available) const;

 private:
  Color _availableColor;
  Color _unavailableColor;
  Color _unavailableTextColor{0.2f, 0.2f, 0.2f, 1};
  /// The text style whose outline grey words have.
  std::string _unavailableMaterial;
  /// Stands in place of the price while the server hasn't answered.
  Ref<Object> _busy = MayBeMissing;

  std::optional<Color> _textColor;  // from before it said "OWNED"

  BOOST_DESCRIBE_CLASS(PriceObserver, (DataObserver<ProductPriceDataElement>), (), (),
                       (_dataTag, _availableColor, _unavailableColor, _unavailableTextColor,
                        _unavailableMaterial, _busy))
};

/// An offer's price. With a discount it shows what it was, what it is and what the player saves.
class ProductPriceDataObserver : public PriceObserver {
 public:
  ProductPriceDataObserver();

 private:
  void UpdateState() override;

  Ref<Text> _originalPriceText;
  Ref<Object> _originalPriceBanner;
  Ref<Text> _fullPriceText = MayBeMissing;
  Ref<Text> _discountText = MayBeMissing;
  Ref<Text> _discountDifferenceText = MayBeMissing;
  Ref<Object> _discountPriceBanner = MayBeMissing;
  Ref<Object> _discountSticker = MayBeMissing;

  BOOST_DESCRIBE_CLASS(ProductPriceDataObserver, (PriceObserver), (), (),
                       (_dataTag, _originalPriceText, _originalPriceBanner, _fullPriceText,
                        _discountText, _discountDifferenceText, _discountPriceBanner,
                        _discountSticker))
};

/// One number: for a discounted offer, what it cost before.
class ProductPriceSimpleDataObserver : public PriceObserver {
 public:
  ProductPriceSimpleDataObserver();

 private:
  void UpdateState() override;

  Ref<Text> _originalPriceText;
  Ref<Object> _originalPriceBanner = MayBeMissing;
  /// Even for what the player owns.
  bool _alwaysShowPrice = false;
  bool _hideOnOwned = false;
  bool _onlyShowOwned = false;

  BOOST_DESCRIBE_CLASS(ProductPriceSimpleDataObserver, (PriceObserver), (), (),
                       (_dataTag, _originalPriceText, _originalPriceBanner, _alwaysShowPrice,
                        _hideOnOwned, _onlyShowOwned))
};

/// What it costs to activate a card; grey unless the player can do so now.
class CardPriceDataObserver : public PriceObserver {
 public:
  CardPriceDataObserver();

 private:
  void UpdateState() override;

  Ref<Text> _tmpText = MayBeMissing;
  Ref<Image> _bannerImage = MayBeMissing;

  BOOST_DESCRIBE_CLASS(CardPriceDataObserver, (PriceObserver), (), (),
                       (_dataTag, _tmpText, _bannerImage))
};

/// A price that code sets; it turns red when the player has too little.
class PurchaseCostText : public Component {
 public:
  void SetCost(uint32_t cost, Currency currency);

 private:
  Ref<Text> _text;
  std::string _noCostText = "FREE";
  Color _canAffordColor;
  Color _cannotAffordColor = Color::Hex(0xEF2789);
  // Text styles, for their outlines.
  std::string _canAffordMaterial;
  std::string _cannotAffordMaterial;

  BOOST_DESCRIBE_CLASS(PurchaseCostText, (Component), (), (),
                       (_text, _noCostText, _canAffordColor, _cannotAffordColor, _canAffordMaterial,
                        _cannotAffordMaterial))
};
