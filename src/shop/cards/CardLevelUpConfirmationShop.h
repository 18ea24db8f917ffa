#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class CardDataSubject;
class OverlayScreen;

/// A quick player has his level while the overlay is still opening, when it ignores a close. Left
/// open, it would sell him the same level again.
void CloseConfirmation(OverlayScreen& overlay, Object& screen);

/// Asks whether the player wants a level that the shop offers, and shows the card. The shop first
/// puts the `PlayerCardDataElement` and the `ShopProductDataElement` on the subject beside it.
class CardLevelUpConfirmationShop : public Component, public ICoversMenu {
 public:
  void Close() override;
  /// Not while the level is being paid.
  void OnClickClose();
  void Created() override;
  void Started() override;

 private:
  /// As the shop has it now. It closes when the day's offers have changed, and when the card has
  /// the level by now.
  void ShowOffer();

  Ref<OverlayScreen> _screen;
  Template<CardDataSubject> _cardTemplate;
  Ref<Rect> _cardRoot;

  BOOST_DESCRIBE_CLASS(CardLevelUpConfirmationShop, (Component), (Close, OnClickClose), (),
                       (_screen, _cardTemplate, _cardRoot))
};
