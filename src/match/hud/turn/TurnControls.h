#pragma once

#include <optional>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "protocol/match/PlayerId.h"

class Animator;
class Button;
class Graphic;
class Image;
class Text;
struct CardDragBeginCommand;
struct CardDragEndCommand;
template <class T>
struct ScheduledCommand;
struct SetCardSlotsSelectableCommand;
struct SetCardsPlayableCommand;
struct SetMatchPhaseCommand;
struct SetPlayerIsExpectedToAutoPassTheirTurnCommand;
struct SetPlayerTurnTimerCommand;

/// The big button beside the hand: a tap says that the player is done with this round. It tells
/// whose turn it is, sparkles when nothing can be played, and drains in the last seconds of a turn.
/// A tap changes nothing by itself: the server's answer does. A thumb that only rests there while
/// the other one plays a card ends nothing.
class EndTurnButton : public Component {
 public:
  /// With less time left than this the fill shows, and then the alarm.
  static constexpr Seconds KTimerMax = 20;
  static constexpr Seconds KTimerPanic = 10;

  void Created() override;
  void EachFrame() override;

 private:
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnPass(PlayerId player, bool isDone);
  void OnExpectedPass(const SetPlayerIsExpectedToAutoPassTheirTurnCommand& command);
  void OnCardsPlayable(const SetCardsPlayableCommand& command);
  void OnTimer(const ScheduledCommand<SetPlayerTurnTimerCommand>& timer);
  void OnTap();
  void LetGoOfThumb();

  void ShowTurn(bool mine);
  void ShowEnergizing();
  void Light(bool on);
  void Freeze();
  void StopClock();
  void StartPanic();
  void ResetPassButton();

  Ref<Text> _textMain;
  Ref<Text> _textDisabled;
  Ref<Object> _waitingIcon;
  Ref<Object> _energizingLook;
  Ref<Object> _passParticles;
  Ref<Image> _imageFill;
  Ref<Object> _imageBackground;
  Color _labelOnSun, _labelOnDark;
  Ref<Graphic> _imagePanic;
  Vec2 _panicScale{3, 5};
  Ref<Object> _glowFX;
  Ref<Animator> _timeAnimator;
  Ref<Button> _button;

  Sequence _panicSequence;
  bool _opponentIsReady = false;
  std::optional<Seconds> _deadline;

  BOOST_DESCRIBE_CLASS(EndTurnButton, (Component), (), (),
                       (_textMain, _textDisabled, _waitingIcon, _energizingLook, _passParticles,
                        _imageFill, _imageBackground, _labelOnSun, _labelOnDark, _imagePanic,
                        _panicScale, _glowFX, _timeAnimator, _button))
};

/// Covers the end-turn button while a card asks for a room: a tap takes the card back.
class CancelButton : public Component {
 public:
  void Created() override;

 private:
  void OnSlotsSelectable(const SetCardSlotsSelectableCommand& command);
  void OnTap();

  Ref<Button> _cancelButton;

  BOOST_DESCRIBE_CLASS(CancelButton, (Component), (), (), (_cancelButton))
};

/// Lights the picture beside it in the player's own turn, except while a card is dragged.
class PlayerTurnImage : public Component {
 public:
  void Created() override;

  bool IsGlowing = false;

 private:
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnDragBegin(const CardDragBeginCommand& command);
  void OnDragEnd(const CardDragEndCommand& command);
  void Light(bool on);

  BOOST_DESCRIBE_CLASS(PlayerTurnImage, (Component), (), (), ())
};
