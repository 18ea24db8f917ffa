#pragma once

#include <vector>

#include "ui/screens/WidgetOwner.h"

class Button;
class CardDataSubject;
class Graphic;
class PointerEvent;
class Text;
struct SetPackTrackerWidgetCommand;
struct SetPlayerProfessionalsAndColor;

/// A side's pack: a button that says how many cards are left in it, and opens a panel with all of
/// them, the cheap ones first and the drawn ones dark. A long press shows a card large.
class MatchDeckView : public WidgetOwner {
 public:
  void Created() override;
  void Enabled() override;

  void Close();
  /// For a tap beside the panel: closes it, and presses what lies beneath.
  void CloseAndPassthrough(PointerEvent& tap);

 private:
  void OnSetPackTrackerWidgetCommand(const SetPackTrackerWidgetCommand& command);
  void OnProsAndColors(const SetPlayerProfessionalsAndColor& pros);
  void Open();
  void InstantiateCards(std::vector<int32_t> pack, const std::vector<int32_t>& drawn);
  void SetCardsAsPlayed(std::vector<int32_t> drawn);

  Ref<Button> _button;
  Ref<Button> _closeButton;
  /// On the button, and on the panel.
  std::vector<Ref<Text>> _numCardsRemainingTexts;
  Ref<Object> _packDisplayer;
  Ref<Object> _backdrop;
  Ref<Object> _cardContainer;
  Template<CardDataSubject> _friendTemplate;
  Template<CardDataSubject> _powerTemplate;
  Ref<Graphic> _background;

  std::vector<Ref<CardDataSubject>> _cards;
  /// The ids of the whole pack, sorted.
  std::vector<int32_t> _cardTemplates;

  BOOST_DESCRIBE_CLASS(MatchDeckView, (WidgetOwner), (), (),
                       (_button, _closeButton, _numCardsRemainingTexts, _packDisplayer, _backdrop,
                        _cardContainer, _friendTemplate, _powerTemplate, _background))
};
