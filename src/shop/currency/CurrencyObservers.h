#pragma once

#include "engine/motion/Tween.h"
#include "shop/currency/CurrencyPicture.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ProgressElements.h"

class Text;

/// An amount of a currency: its icon, its number, or both. The number can count to a new amount,
/// ticking as that currency does.
class CurrencyDataObserver : public DataObserver<CurrencyDataElement> {
  void UpdateState() override;
  void LanguageChanged() override {
    if (_data && _countText) Draw();
  }
  void ObserverOnEnable() override;
  void ShowIcon();
  Task ShowCardBytes(int32_t cardId);
  void Count();
  void Draw();
  void PlayTick(int32_t start) const;

  Ref<Image> _icon = MayBeMissing;
  std::shared_ptr<Material> _defaultIconMaterial;
  Ref<Text> _countText = MayBeMissing;
  /// The number stands for its "{0}".
  std::string _formatString;
  bool _deactivateOnZero = false;
  Seconds _animateDuration = 0;
  /// The icon is a part of the text.
  bool _inline = false;

  int32_t _currentValue = 0;
  Tween _counting;
  CurrencyPicture _picture;
  TaskHandle _awaitingCards;

  BOOST_DESCRIBE_CLASS(CurrencyDataObserver, (DataObserver<CurrencyDataElement>), (), (),
                       (_dataTag, _icon, _defaultIconMaterial, _countText, _formatString,
                        _deactivateOnZero, _animateDuration, _inline))
};

/// The bag of a card's bytes, or of omnibytes. For other currencies the image keeps its picture.
class ByteMaterialDataObserver : public DataObserver<CurrencyDataElement> {
  void UpdateState() override;

  Ref<Image> _icon = MayBeMissing;
  CurrencyPicture _picture;

  BOOST_DESCRIBE_CLASS(ByteMaterialDataObserver, (DataObserver<CurrencyDataElement>), (), (),
                       (_dataTag, _icon))
};

/// A bag of bytes that can be torn open: its top, and the rest.
class BytesSupplementalCurrencyObserver : public DataObserver<CurrencyDataElement> {
  void UpdateState() override;

  Ref<Image> _top;
  Ref<Image> _bottom;
  CurrencyPicture _topPicture;
  CurrencyPicture _bottomPicture;

  BOOST_DESCRIBE_CLASS(BytesSupplementalCurrencyObserver, (DataObserver<CurrencyDataElement>), (),
                       (), (_dataTag, _top, _bottom))
};

/// A reward's picture: its own, or the bag of its bytes.
class RewardAssetDataObserver : public DataObserver<RewardAssetDataElement> {
  void ObserverAwake() override;
  void UpdateState() override;

  Ref<Image> _image = MayBeMissing;
  bool _setNativeSize = false;
  CurrencyPicture _picture;

  BOOST_DESCRIBE_CLASS(RewardAssetDataObserver, (DataObserver<RewardAssetDataElement>), (), (),
                       (_dataTag, _image, _setNativeSize))
};
