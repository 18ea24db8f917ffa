#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

struct CardDragBeginCommand;
template <class T>
struct ScheduledCommand;
struct SetMatchPhaseCommand;
struct SetPlayerTurnTimerCommand;

/// Shortly before the player's time runs out, the pro pulls a face and says so in the
/// `SpeechBubble` beside this. The timer names no player: it belongs on the player's side only.
/// Whatever is said there ends when he takes a card, because it would cover the rooms.
class TimerWarning : public Component {
 public:
  void Enabled() override;

 private:
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnTimer(const ScheduledCommand<SetPlayerTurnTimerCommand>& timer);
  void OnDragBegin(const CardDragBeginCommand& command);
  Task Warn(Seconds delay);
  void HideWarning();

  TaskHandle _pending;

  BOOST_DESCRIBE_CLASS(TimerWarning, (Component), (), (), ())
};
