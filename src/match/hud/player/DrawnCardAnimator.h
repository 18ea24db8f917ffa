#pragma once

#include <list>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "engine/scene/Template.h"
#include "protocol/board/DrawnAndPlayedCards.h"

class CardMatchController;
class CardSlot;
template <class T>
struct ScheduledCommand;

/// The player's own draws: a spark runs from the pack, or from the superpower meter, to the middle
/// of the house, where the card is shown large for a moment before it flies into the hand. A draw
/// that is cut short still ends in its slot.
class DrawnCardAnimator : public Component {
 public:
  void Enabled() override;
  void Disabled() override;

  /// Every draw starts at the animator's own position.
  bool ForceCardsToCenter = false;

 private:
  struct Draw {
    Ref<CardMatchController> card;
    Ref<CardSlot> slot;
  };
  using Style = eAnimateDrawCardFromLocation;

  void OnAnimateDrawnCard(const ScheduledCommand<AnimateDrawnCard>& command);
  Task Play(Draw draw, Style style, Seconds length);
  Task AnimateCard(Draw draw, Style style, Seconds length);
  Task AnimateSuperPower(Draw draw, Style style, Seconds length);
  void Splash(const Draw& draw, const Template<>& effect, float scale, Seconds life) const;
  Task FlyToSlot(Draw draw, Seconds length);
  /// The card has neither gone nor been taken elsewhere since its draw began.
  bool Holds(const Draw& draw) const;
  void Finish(const Draw& draw);
  bool ComesFromDeck(Style style) const;
  Vec3 StartPoint(Style style) const;

  Ref<Rect> _cardOrigin = MayBeMissing;
  Ref<Rect> _cardDisplayPoint;
  Ref<Rect> _superPowerOrigin;
  /// Of a card on show, before it is scaled up: its slot in a full hand is too narrow to read it.
  Vec2 _cardSize{254, 220};
  Template<> _fxCardDrawDeck;
  Template<> _fxCardDrawDrag;
  Template<> _fxCardDrawHitIdle;
  Template<> _fxCardDrawDestination;
  Template<> _fxCardDrawPowerDrag;
  Template<> _fxCardDrawPowerHitIdle;
  Template<> _fxCardDrawPowerDestination;
  Template<> _fxSuperpowerDraw;
  Template<> _fxSuperpowerDrawDestination;

  std::list<Draw> _draws;

  BOOST_DESCRIBE_CLASS(DrawnCardAnimator, (Component), (), (),
                       (_cardOrigin, _cardDisplayPoint, _superPowerOrigin, _cardSize,
                        _fxCardDrawDeck, _fxCardDrawDrag, _fxCardDrawHitIdle,
                        _fxCardDrawDestination, _fxCardDrawPowerDrag, _fxCardDrawPowerHitIdle,
                        _fxCardDrawPowerDestination, _fxSuperpowerDraw,
                        _fxSuperpowerDrawDestination))
};

/// The back of a card that springs up, flies to the opponent's hand and is gone. Its animator calls
/// `OnIntroComplete` and, after the trigger "move_complete", `DestroySelf`.
class FXCardDrawOpponent : public Component {
 public:
  Task Present(Vec3 start, Vec3 end);
  void OnIntroComplete() { _introComplete = true; }
  void DestroySelf();

 private:
  bool _introComplete = false;

  BOOST_DESCRIBE_CLASS(FXCardDrawOpponent, (Component), (OnIntroComplete, DestroySelf), (), ())
};

/// Draws that the viewer may not see: a card's back flies from the card that caused it to the
/// number of cards that the side holds.
class HiddenDrawnCardAnimator : public Component {
 public:
  void Enabled() override;

 private:
  void OnAnimateHiddenDrawnCard(const ScheduledCommand<AnimateHiddenDrawnCard>& command);

  Ref<Rect> _playerCardsInHand;
  Ref<Rect> _opponentCardsInHand;
  Template<FXCardDrawOpponent> _fxCardDrawOpponent;

  BOOST_DESCRIBE_CLASS(HiddenDrawnCardAnimator, (Component), (), (),
                       (_playerCardsInHand, _opponentCardsInHand, _fxCardDrawOpponent))
};
