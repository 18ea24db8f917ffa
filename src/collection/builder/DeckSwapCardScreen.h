#pragma once

#include <functional>
#include <span>

#include "core/scenes/CoversMenu.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/screens/WidgetOwner.h"

class Button;
class CardDataSubject;
class Text;

/// There is no room for a card: the player picks the one that leaves. The screen only tells which;
/// whoever opened it does the swap.
class DeckSwapCardScreen : public WidgetOwner, public ICoversMenu {
 public:
  using Picked = std::function<void(int32_t pickedCardId, int32_t tentativeCardId)>;

  /// Without a description it says that the deck is full.
  void Initialize(std::span<const int32_t> swapCards, int32_t tentativeCardId, Picked onCardClick,
                  std::string_view description);
  void Open();
  void Close() override;
  /// Off: the player has to pick.
  void ToggleClose(bool closeEnabled);
  ::OverlayScreen& OverlayScreen() const { return *_screen; }

  void Enabled() override;

 private:
  void Pick(int32_t cardId);

  // Set in the template.
  Ref<Rect> _contentParent;
  Ref<::OverlayScreen> _screen;
  /// Serves friends, powers and superpowers. It has a button.
  Template<CardDataSubject> _cardTemplate;
  Ref<Button> _closeButton;
  Ref<Button> _underlay;
  Ref<Text> _description;

  int32_t _tentativeCardId = 0;
  Picked _onCardClick;
  bool _closing = false;

  BOOST_DESCRIBE_CLASS(DeckSwapCardScreen, (WidgetOwner), (Close), (),
                       (_contentParent, _screen, _cardTemplate, _closeButton, _underlay,
                        _description))
};
