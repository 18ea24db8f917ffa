#pragma once

#include <string>
#include <string_view>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/shop/Currency.h"

class DataSubject;
class Image;
class OverlayScreen;
class Text;
class UiRoot;

/// What the details of a currency or a reward say: the facts, and a remark below them.
std::string DetailsText(std::string_view facts, std::string_view remark);

/// Tells what a currency is good for.
class ScreenCurrencyDetails : public Component, public ICoversMenu {
 public:
  /// Opens it, right above that root if there is one. `cardId`: for card bytes, their card.
  static void Show(const Component& context, Currency currency, int32_t cardId = 0,
                   UiRoot* below = nullptr);
  /// `currencySubTypeID`: for card bytes, their card.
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
