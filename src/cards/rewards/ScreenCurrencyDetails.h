#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/shop/Currency.h"

class DataSubject;
class Image;
class OverlayScreen;
class Text;

/// Tells what a currency is good for.
///
///     GetService<ScreenManager>()->Get<ScreenCurrencyDetails>([](ScreenCurrencyDetails& details) {
///       details.Init(Currency::Token, 0);
///       details.Open();
///     });
class ScreenCurrencyDetails : public Component, public ICoversMenu {
 public:
  /// `currencySubTypeID`: of card bytes, their card.
  void Init(Currency currency, int currencySubTypeID);
  void Open();
  void Close() override;

 private:
  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<DataSubject> _subject;
  Ref<Image> _image;
  Ref<Object> _byteBag;
  Ref<Text> _titleText;
  Ref<Text> _bodyText;

  BOOST_DESCRIBE_CLASS(ScreenCurrencyDetails, (Component), (Close), (),
                       (_screen, _subject, _image, _byteBag, _titleText, _bodyText))
};
