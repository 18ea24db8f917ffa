#pragma once

#include <memory>

#include "cards/skins/SkinScreens.h"
#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/collection/CosmeticPlayerInfo.h"

class BusyGroup;
class Button;
class DataSubject;
class OverlayScreen;
class Text;
class WidgetCosmetic;
class WidgetItemUnlocked;
struct CardCosmeticProduct;
struct CosmeticPurchased;

/// Turns the menu to the shop, and that to the offer with this skin.
void ShowSkinInShop(Component& context, int32_t cosmeticId);

/// One skin, large and alive, with the one thing that the player can do about it: put it on, look
/// at its offer, or buy it here.
class CardCosmeticInspectorScreen : public Component, public ICoversMenu, public ISkinInspector {
 public:
  enum class WidgetButtonType : int32_t { None, BuyNow, Sell, Equip, GoToShop };
  using Offer = std::shared_ptr<const CardCosmeticProduct>;

  /// For lists of skins: gets the screen, and opens it with the way to the skin's offer.
  static void Show(Component& context, const CosmeticPlayerInfo& skin);

  /// Opens it. `inShopProduct` may be null. `gotoShop`: an offer leads there, and isn't bought
  /// here.
  void Initialize(const CosmeticPlayerInfo& inCosmeticInfo, Offer inShopProduct,
                  bool openFromEquipScreen, bool toggleHardCurrencyWidgetAboveUI,
                  bool gotoShop) override;
  void StartUnlockAnimation() override;

  void OnClickPurchaseCosmetic();
  void OnGotoShop();
  void GoToFriendCosmeticEquipScreen();
  void OnClickClose();
  void Close() override { OnClickClose(); }

  void Created() override;

 private:
  /// Its own window comes up when the celebration covers it.
  Task AppearBeneath();
  WidgetButtonType ButtonType() const;
  void ShowButton(WidgetButtonType type);
  void ShowPrice();
  /// The shop's offers change while it is open, at midnight.
  void ShowLatestOffer();
  /// He may get it elsewhere.
  void ShowWhetherOwned();
  void OnCosmeticPurchased(const CosmeticPurchased& event);

  // Set in the template. The material is a text style, for its outline.
  Ref<OverlayScreen> _screen;
  Ref<DataSubject> _subject;
  Ref<WidgetCosmetic> _widgetCosmetic;
  Ref<BusyGroup> _buttons;
  Ref<Button> _actionButton, _buyButton;
  Ref<Text> _actionText, _buyButtonText;
  Ref<WidgetItemUnlocked> _unlockAnimation;
  Color _colorNormal{1, 1, 1, 1}, _colorCantAfford{1, 0, 0, 1};
  std::string _materialCantAfford;

  CosmeticPlayerInfo _cosmeticInfo;
  Offer _shopProduct;
  bool _openFromEquipScreen = false;
  bool _gotoShop = false;
  Ref<Object> _rays;

  BOOST_DESCRIBE_CLASS(CardCosmeticInspectorScreen, (Component),
                       (OnClickPurchaseCosmetic, OnClickClose, StartUnlockAnimation), (),
                       (_screen, _subject, _widgetCosmetic, _buttons, _actionButton, _buyButton,
                        _actionText, _buyButtonText, _unlockAnimation, _colorNormal,
                        _colorCantAfford, _materialCantAfford))
};
