#include "match/hud/speech/TimerWarning.h"

#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "match/hud/speech/SpeechBubble.h"
#include "net/playback/Player.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/ProfessionalMoments.h"
#include "protocol/match/Turns.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(TimerWarning);

namespace {
/// So long before the bank is empty.
constexpr Seconds kAhead = 5;
constexpr int kFaceMs = 1500;
}  // namespace

void TimerWarning::Enabled() {
  Listen(&TimerWarning::OnTimer);
  Listen(&TimerWarning::OnPhase);
  Listen(&TimerWarning::OnDragBegin);
}

void TimerWarning::OnTimer(const SetPlayerTurnTimerCommand& command) {
  HideWarning();
  if (command.TimeBank <= 0 || command.IsPaused) return;
  const Seconds delay = std::max(command.TimeBank / 1000.0 - kAhead, 0.0);
  LogInfo("[UI] Estimating {} remain before timer elapses, warning", delay);
  _pending = Run(Warn(delay));
}

Task TimerWarning::Warn(Seconds delay) {
  co_await Pause(delay, Pause::Clock::Real);
  const ProfessionalEmoteCommand face{.emote = ProfessionalEmoteType::Negative,
                                      .player_id = PlayerOwner::IdOf(*this)};
  DispatchEvent(ScheduledCommand<ProfessionalEmoteCommand>(face, kFaceMs));
  Get<SpeechBubble>()->OnSpeechBubbleCommand(
      {.Lines = {{.Text = "We're running out of time!", .AwaitInput = false}},
       .AutoHide = false,
       .ScalePop = true,
       .Speaker = this});
}

void TimerWarning::OnPhase(const SetMatchPhaseCommand& command) {
  const bool theirs =
      GetService<Player>()->GetOwnerFromId(command.CurrentPlayerId) == PlayerSide::Opponent;
  if (command.Phase != "Turn" || (theirs && IsShown())) HideWarning();
}

void TimerWarning::OnDragBegin(const CardDragBeginCommand&) {
  if (IsShown()) HideWarning();
}

bool TimerWarning::IsShown() const {
  const SpeechBubbleCommand* speech = Get<SpeechBubble>()->ActiveCommand();
  return speech && speech->Speaker == this;
}

void TimerWarning::HideWarning() {
  if (IsShown()) {
    Get<SpeechBubble>()->Hide();
    LogInfo("[UI] Hiding speech bubble because the active lines appear to be the timer warning");
  }
  if (_pending.Running()) {
    _pending.Stop();
    LogInfo("[UI] Stopped the pending timer warning");
  }
}
