#pragma once

#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

class Text;

// What the map of a run is made of.

enum class VisitState { NotVisited, Visited };

/// The picture beside it grows and fades, over and over.
class CirclePulse : public Component {
 public:
  void StartAnimation();
  /// It is as it was before.
  void StopAnimation();

  void Created() override;

 private:
  // Set in the template.
  Seconds _interval = 1;
  float _scaleDestination = 2;
  float _fadeDestination = 0;

  Tween _growing, _fading;
  Vec3 _scaleOrigin{1, 1, 1};
  float _fadeOrigin = 1;

  BOOST_DESCRIBE_CLASS(CirclePulse, (Component), (), (),
                       (_interval, _scaleDestination, _fadeDestination))
};

/// A stop with its number.
class ProgressMapNode : public Component {
 public:
  void Initialize(int number, VisitState state);
  /// It is the one that the player is at.
  void StartAnimation();
  void StopAnimation();

 private:
  // Set in the template.
  Ref<Object> _visitedLook, _notVisitedLook;
  Ref<Object> _currentLook;  // has the pulse
  std::vector<Ref<Text>> _nodeTexts;
  Ref<CirclePulse> _circlePulse;

  BOOST_DESCRIBE_CLASS(ProgressMapNode, (Component), (), (),
                       (_visitedLook, _notVisitedLook, _currentLook, _nodeTexts, _circlePulse))
};

/// The line from one stop to the next: colours what is drawn beside it.
class ProgressMapPath : public Component {
 public:
  void SetState(VisitState state);

 private:
  Color _colorNotVisited, _colorVisited;

  BOOST_DESCRIBE_CLASS(ProgressMapPath, (Component), (), (), (_colorNotVisited, _colorVisited))
};

/// One of the losses that a run allows.
class LossTracker : public Component {
 public:
  enum class State { Empty, Filled };
  void SetState(State state);

 private:
  BOOST_DESCRIBE_CLASS(LossTracker, (Component), (), (), ())
};

/// A stop of a small map: ticked once it is passed, and with a trophy if it is the last.
class CentralCircuitMapNode : public Component {
 public:
  /// `index` counts from 0.
  void InjectData(int index, int wins, int maxWins);

 private:
  Ref<Object> _goalVisual, _completedVisual;

  BOOST_DESCRIBE_CLASS(CentralCircuitMapNode, (Component), (), (), (_goalVisual, _completedVisual))
};
