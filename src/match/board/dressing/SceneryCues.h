#pragma once

#include "engine/scene/Template.h"
#include "protocol/match/MatchEvents.h"

class GroupFade;
struct GameOverCommandV2;
struct PlayBoardAnimationCommand;
struct ProfessionalSplashMomentCommand;
template <class T>
struct ScheduledCommand;

// Scenery that answers to what happens in the match. Templates put these on their nodes; no code
// calls them.

/// What is done at one moment of the match, even while the object is switched off.
class GameEventCue : public Component {
 public:
  enum class GameEvent { GameOver, EnergizeBegin, EnergizeEnd };
  BOOST_DESCRIBE_NESTED_ENUM(GameEvent, GameOver, EnergizeBegin, EnergizeEnd)

  void Created() override;

 protected:
  virtual void Fade() = 0;

  Seconds _fadeInTime = 1;

 private:
  void OnGameOver(const GameOverCommandV2&);
  void OnBoardAnimation(const ScheduledCommand<PlayBoardAnimationCommand>& command);

  GameEvent _gameEvent = GameEvent::GameOver;

  BOOST_DESCRIBE_CLASS(GameEventCue, (Component), (), (_fadeInTime), (_gameEvent))
};

/// Fades a group all the way in, or all the way out.
class FadeOnGameEvent : public GameEventCue {
 public:
  enum class FadeType { FadeIn, FadeOut };
  BOOST_DESCRIBE_NESTED_ENUM(FadeType, FadeIn, FadeOut)

 private:
  void Fade() override;

  FadeType _fadeType = FadeType::FadeIn;
  Ref<GroupFade> _objectToFade;

  BOOST_DESCRIBE_CLASS(FadeOnGameEvent, (GameEventCue), (), (), (_fadeType, _objectToFade))
};

/// Fades the picture beside it from nothing to a colour.
class ColorFadeOnGameEvent : public GameEventCue {
  void Fade() override;

  Color newColor{1, 1, 1, 1};

  BOOST_DESCRIBE_CLASS(ColorFadeOnGameEvent, (GameEventCue), (), (), (newColor))
};

/// Sets off sparks in a room that is energized, by who lives there. They remove themselves.
class SpawnOnEnergize : public Component {
 public:
  void Created() override;

 private:
  void OnEnergized(const CardSlotEnergized& event);

  Template<> _spawnObject;
  CardSlotEnergized::EnergizingTarget _energizingTarget = CardSlotEnergized::EnergizingTarget::Ally;

  BOOST_DESCRIBE_CLASS(SpawnOnEnergize, (Component), (), (), (_spawnObject, _energizingTarget))
};

/// Makes the pattern beside it run for a while when a pro has his moment, away from his side.
class MoveUVsOnSuperPowers : public Component {
 public:
  void Created() override;

 private:
  template <class Moment>
  void OnMoment(const ScheduledCommand<Moment>& command);
  Task Scroll(float direction);

  Seconds _uvMoveTime = 1;
  Vec2 _uvSpeed;
  TaskHandle _scroll;

  BOOST_DESCRIBE_CLASS(MoveUVsOnSuperPowers, (Component), (), (), (_uvMoveTime, _uvSpeed))
};

/// Turns and flares up once when a superpower is played.
class rotateFadeOnKey : public Component {
 public:
  void Created() override;

 private:
  void OnSplash(const ScheduledCommand<ProfessionalSplashMomentCommand>&);

  Seconds moveTime = 1;
  float rotationAmount = 0;  // degrees

  BOOST_DESCRIBE_CLASS(rotateFadeOnKey, (Component), (), (), (moveTime, rotationAmount))
};
