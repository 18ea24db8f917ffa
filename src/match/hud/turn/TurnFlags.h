#pragma once

#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "protocol/match/PlayerId.h"

class Animator;
class Graphic;
class GroupFade;
class Image;
class ShakeRectTransform;
class Text;
struct GameOverCommandV2;
struct SetMatchPhaseCommand;
struct SetPlayerProfessionalsAndColor;
struct SetRoundNumCommand;

// The roof of the house: a flag for each side that says who plays, waits or is ready, and the round
// between them. Their animators are sent straight to a state, as several turns can go by in one
// frame and the last one must be seen.

/// The words on one side's flag, and the arrow that drops from it when that side's turn begins.
class ScoreboardTurnBanner : public Component {
 public:
  enum class TurnState { Null, MyTurn, ImReady, TheirTurn, Energizing };

  void Created() override;
  void Enabled() override;

  TurnState State() const { return _state; }

 private:
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnPass(PlayerId player, bool isDone);
  void OnGameOver(const GameOverCommandV2& command);
  void Enter(TurnState state);
  void ShowArrow();
  void HideArrow();
  void Jolt();

  PlayerSide _owner = PlayerSide::Player;
  Ref<ShakeRectTransform> _readyText;
  Ref<ShakeRectTransform> _bannerShadow;
  Ref<GroupFade> _effectGroup = MayBeMissing;
  Ref<Image> _effectImage = MayBeMissing;

  TurnState _state = TurnState::Null;
  bool _isFlagOn = false;
  float _originalXScale = 1;
  Sequence _arrowMotion;

  BOOST_DESCRIBE_CLASS(ScoreboardTurnBanner, (Component), (), (),
                       (_owner, _readyText, _bannerShadow, _effectGroup, _effectImage))
};

/// Tells the same to an animator on each side: the light behind the portrait of whoever plays.
class ScoreboardTurnPhaseTracker : public Component {
 public:
  void Enabled() override;

 private:
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnPass(PlayerId player, bool isDone);
  Animator& StatusOf(PlayerId player) const;

  Ref<Animator> _playerAnim;
  Ref<Animator> _opponentAnim;

  BOOST_DESCRIBE_CLASS(ScoreboardTurnPhaseTracker, (Component), (), (),
                       (_playerAnim, _opponentAnim))
};

/// The colours of one side's flag, and the face of its pro.
class TurnPhaseIndicatorElement : public Component {
 public:
  enum class TurnState { Null, MyTurn, ImReady, TheirTurn, TheyreReady, Energizing, Default };
  struct StateStyle {
    TurnState state = TurnState::Null;
    bool showText = false;
    Color backgroundCol;
    Color proIconCol;
    Color readyIconCol;
  };

  void Enabled() override;

 private:
  void OnPros(const SetPlayerProfessionalsAndColor& pros);
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnPass(PlayerId player, bool isDone);
  /// A state without a style leaves all as it is.
  void Select(TurnState state);

  PlayerSide _owner = PlayerSide::Player;
  std::vector<StateStyle> _styles;
  Ref<Graphic> _background = MayBeMissing;
  Ref<Image> _proIcon = MayBeMissing;
  bool _overrideProIcon = false;
  Ref<Image> _readyIcon = MayBeMissing;
  Ref<Text> _text = MayBeMissing;

  TurnState _state = TurnState::Null;

  BOOST_DESCRIBE_CLASS(TurnPhaseIndicatorElement, (Component), (), (),
                       (_owner, _styles, _background, _proIcon, _overrideProIcon, _readyIcon,
                        _text))
};

/// The round's number, on a plate that turns dark for the night.
class RoundTrackerView : public Component {
 public:
  void Enabled() override;

 private:
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnRound(const SetRoundNumCommand& command);

  Ref<Text> _roundText;

  BOOST_DESCRIBE_CLASS(RoundTrackerView, (Component), (), (), (_roundText))
};

/// Writes the round's number into the text beside it.
class MatchRoundNumText : public Component {
 public:
  void Enabled() override;

 private:
  void OnRound(const SetRoundNumCommand& command);

  BOOST_DESCRIBE_CLASS(MatchRoundNumText, (Component), (), (), ())
};
