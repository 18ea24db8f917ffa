#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "match/hud/turn/TurnClock.h"

struct CardDragBeginCommand;
struct SetMatchPhaseCommand;
struct SetPlayerTurnTimerCommand;

/// Shortly before the player's time runs out, the pro pulls a face and says so in the
/// `SpeechBubble` beside this. The timer names no player: it belongs on the player's side only.
class TimerWarning : public Component {
 public:
  void Enabled() override;
  void Paused(bool paused) override { _clock.Paused(paused); }

 private:
  void OnTimer(const SetPlayerTurnTimerCommand& command);
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnDragBegin(const CardDragBeginCommand& command);
  Task Warn(Seconds delay);
  bool IsShown() const;
  void HideWarning();

  TurnClock _clock;
  TaskHandle _pending;

  BOOST_DESCRIBE_CLASS(TimerWarning, (Component), (), (), ())
};
