#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

struct CardDragBeginCommand;
struct SetMatchPhaseCommand;
struct SetPlayerTurnTimerCommand;

/// Shortly before the player's time runs out, the pro pulls a face and says so in the
/// `SpeechBubble` beside this. The timer names no player: it belongs on the player's side only.
class TimerWarning : public Component {
 public:
  void Enabled() override;

 private:
  void OnTimer(const SetPlayerTurnTimerCommand& command);
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnDragBegin(const CardDragBeginCommand& command);
  Task Warn(Seconds delay);
  bool IsShown() const;
  void HideWarning();

  TaskHandle _pending;

  BOOST_DESCRIBE_CLASS(TimerWarning, (Component), (), (), ())
};
