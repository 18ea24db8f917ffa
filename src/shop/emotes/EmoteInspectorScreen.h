#pragma once

#include <memory>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"

class BusyGroup;
class EmoteUnlockView;
class OverlayScreen;
class PurchaseCostText;
struct Emote;
struct EmoteShopProduct;

/// An emote of the shop, large, and the button that buys it; the player's credits are raised above.
/// When it is bought the screen closes, and the emote is celebrated. When the purchase fails the
/// shop says why, and the button can be tapped again.
class EmoteInspectorScreen : public Component, public ICoversMenu {
 public:
  /// Opens it, unless the emote is unknown.
  void Initialize(std::shared_ptr<const EmoteShopProduct> offer);
  void OnClickPurchase();
  void OnClickClose();
  void Close() override { OnClickClose(); }

  void Enabled() override;

 private:
  /// Null when it isn't in the catalogue.
  const Emote* FindEmote() const;
  /// As the shop has it now. It closes when others are on offer, or when the emote is his: it was
  /// paid for, though the answer never came.
  void ShowOffer();
  void Leave();

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<EmoteUnlockView> _emoteUnlockView;
  Ref<BusyGroup> _buttons;
  Ref<PurchaseCostText> _price;

  std::shared_ptr<const EmoteShopProduct> _shopProduct;

  BOOST_DESCRIBE_CLASS(EmoteInspectorScreen, (Component), (OnClickPurchase, OnClickClose), (),
                       (_screen, _emoteUnlockView, _buttons, _price))
};
