#pragma once

#include <functional>

#include "engine/scene/Component.h"

/// Invites the player to a run.
class ScreenCentralCircuitSplash : public Component {
 public:
  void Initialize();

 private:
  BOOST_DESCRIBE_CLASS(ScreenCentralCircuitSplash, (Component), (), (), ())
};

/// The map of a run that is under way.
class ScreenCentralCircuitProgress : public Component {
 public:
  void Initialize();
  void ShowLeaveButton(std::function<void()> leave);
  std::function<void()> actionClosed;

 private:
  BOOST_DESCRIBE_CLASS(ScreenCentralCircuitProgress, (Component), (), (), ())
};

/// The summary of a run that was lost on the way.
class CentralCircuitPartialClearScreen : public Component {
 public:
  void Initialize();
  std::function<void()> actionClose;

 private:
  BOOST_DESCRIBE_CLASS(CentralCircuitPartialClearScreen, (Component), (), (), ())
};

/// The summary of a run that has reached its end.
class CentralCircuitFullClearScreen : public Component {
 public:
  void Initialize();
  std::function<void()> actionClose;

 private:
  BOOST_DESCRIBE_CLASS(CentralCircuitFullClearScreen, (Component), (), (), ())
};
