#pragma once

#include <optional>

#include "core/scenes/CoversMenu.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/PriceElements.h"

class BusyGroup;
class Button;
class ButtonStyler;
class PurchaseCostText;
class Text;
struct CardLevelData;
struct PurchaseResult;

// A card's next level costs bytes of that card, and juice. Omnibytes stand in for missing bytes,
// and credits for missing Omnibytes.

enum class LevelUpState : int32_t {
  HasEnoughCardBytes,
  HasEnoughWildBytes,
  NotEnoughBytes,
  MaxLevel,
  Locked
};

/// `next` is the default record at the last level.
LevelUpState LevelUpStateOf(const PlayerCardData& card, int32_t wildBytes,
                            const CardLevelData& next);

/// What the buttons that level the subject's card have in common.
class NextLevelObserver : public DataObserver<PlayerCardDataElement> {
 protected:
  const PlayerCardData& Card() const { return TypedData()->PlayerCardData(); }
  const CardLevelData& NextLevel() const;
  uint32_t MissingBytes() const;
  /// The buttons are inert until the server has answered.
  void LevelUp(BusyGroup& buttons);

  BOOST_DESCRIBE_CLASS(NextLevelObserver, (DataObserver<PlayerCardDataElement>), (), (), (_dataTag))
};

/// On a card's details: leads to the level-up, or offers the bytes that are missing for it.
class LevelUpButton : public NextLevelObserver {
 public:
  void OnClick();
  ::Button* Button() const { return _button.Get(); }

 private:
  void UpdateState() override;
  void SetButtonText();
  void OpenConfirmScreen();
  void PurchaseCardBytes();
  void PurchaseWildBytesAndSpend();
  void SpendWildBytesAndProceed(const PurchaseResult& result);

  // Set in the template.
  Ref<::Button> _button;
  Ref<Text> _buttonText;
  Ref<Object> _particles;
  /// Has "LevelUp", "AddBytes" and "Disabled".
  Ref<ButtonStyler> _buttonStyler;
  Color _tooDearColor{1, 0, 0, 1};
  std::string _tooDearMaterial;
  /// It presses itself at each change, until the level-up has opened.
  bool _proceedWhenEnoughBytes = false;

  LevelUpState _state = LevelUpState::Locked;

  BOOST_DESCRIBE_CLASS(LevelUpButton, (NextLevelObserver), (OnClick), (),
                       (_dataTag, _button, _buttonText, _particles, _buttonStyler, _tooDearColor,
                        _tooDearMaterial, _proceedWhenEnoughBytes))
};

/// Pays the juice for the next level; offers what is missing of it first.
class LevelUpConfirmButton : public NextLevelObserver {
 public:
  void OnClick();

 private:
  void ObserverOnEnable() override;
  void UpdateState() override;

  // Set in the template.
  Ref<Text> _juiceRequiredText;
  Ref<BusyGroup> _buttons;
  Color _tooDearColor{1, 0, 0, 1};
  std::string _tooDearMaterial;

  std::optional<Color> _originalTextColor;

  BOOST_DESCRIBE_CLASS(LevelUpConfirmButton, (NextLevelObserver), (OnClick), (),
                       (_dataTag, _juiceRequiredText, _buttons, _tooDearColor, _tooDearMaterial))
};

/// Pays for a level that the shop offers.
class LevelUpShopConfirmButton : public DataObserver<ShopProductDataElement> {
 public:
  void OnClick();

 private:
  void ObserverOnEnable() override;
  void UpdateState() override;

  Ref<PurchaseCostText> _price;
  Ref<BusyGroup> _buttons;

  BOOST_DESCRIBE_CLASS(LevelUpShopConfirmButton, (DataObserver<ShopProductDataElement>), (OnClick),
                       (), (_dataTag, _price, _buttons))
};

/// Asks for the next level whatever the card has, and shows the bytes that it lacks.
class LevelUpBuyBytesButton : public NextLevelObserver {
 public:
  void OnClick();

 private:
  void UpdateState() override;

  Ref<Text> _bytesRequiredText;
  Ref<BusyGroup> _buttons;

  BOOST_DESCRIBE_CLASS(LevelUpBuyBytesButton, (NextLevelObserver), (OnClick), (),
                       (_dataTag, _bytesRequiredText, _buttons))
};

/// The dialog around that button. It goes with any level-up.
class CardLevelUpBuyBytes : public DataSubject, public ICoversMenu {
 public:
  void ParseData(const PlayerCardDataElement& card);
  void Close() override { GetObject().Destroy(); }
  void Created() override;

  BOOST_DESCRIBE_CLASS(CardLevelUpBuyBytes, (DataSubject), (Close), (), ())
};
