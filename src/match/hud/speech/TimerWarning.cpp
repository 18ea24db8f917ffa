/*
 * Waits until about five seconds of the player's time bank are left, then plays a negative emote
 * and puts a line in the bubble beside it. Each timer command withdraws the warning before it, and
 * a running timer starts the next wait in `_pending`. A phase that isn't the owner's turn
 * withdraws it too. Others can speak in the same bubble, so the line carries this component as
 * `Speaker`, and `HideWarning` hides only a speech with that mark.
 */
#include "match/hud/speech/TimerWarning.h"

#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "match/hud/player/MatchDeckView.h"
#include "match/hud/speech/SpeechBubble.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/ProfessionalMoments.h"
#include "protocol/match/Turns.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(TimerWarning);

namespace {
/// How long before the bank is empty.
constexpr float kAhead = 5;
constexpr int kFaceMs = 1500;
}  // namespace

void TimerWarning::Enabled() {
  Listen(&TimerWarning::OnTimer);
  Listen(&TimerWarning::OnPhase);
  Listen(&TimerWarning::OnDragBegin);
}

void TimerWarning::OnPhase(const SetMatchPhaseCommand& command) {
  const bool isOwnTurn =
      command.Phase == "Turn" && command.CurrentPlayerId == PlayerOwner::IdOf(*this);
  if (!isOwnTurn) HideWarning();
}

void TimerWarning::OnTimer(const ScheduledCommand<SetPlayerTurnTimerCommand>& timer) {
  HideWarning();
  // The old warning is already gone here, so a pause cancels it and only another timer command
  // brings one back.
  if (timer->TimeBank <= 0 || timer->IsPaused) return;
  const float bank = timer.TimeLeft(timer->TimeBank, GetWorld().Time().realNow);
  // With 12 s in the bank the wait is 7 s; with 3 s it is held at 0.
  const float delay = std::max(bank - kAhead, 0.f);
  LogInfo("[UI] Estimating {} remain before timer elapses, warning", delay);
  _pending = Run(Warn(delay));
}

Task TimerWarning::Warn(Seconds delay) {
  co_await Pause(delay, Pause::Clock::Real);
  // An open pack hides both the house and this word.
  for (MatchDeckView* pack : GetObject().Root().FindAll<MatchDeckView>()) pack->Close();
  const ProfessionalEmoteCommand face{.emote = ProfessionalEmoteType::Negative,
                                      .player_id = PlayerOwner::IdOf(*this)};
  DispatchEvent(ScheduledCommand<ProfessionalEmoteCommand>(face, kFaceMs));
  Get<SpeechBubble>()->OnSpeechBubbleCommand(
      {.Lines = {{.Text = "We're running out of time!", .AwaitInput = false}},
       .AutoHide = false,
       .ScalePop = true,
       .Speaker = this});
}

void TimerWarning::OnDragBegin(const CardDragBeginCommand&) {
  // Whoever is speaking falls silent. `_pending` goes on, so a warning still waiting can speak
  // later.
  Get<SpeechBubble>()->Silence();
}

void TimerWarning::HideWarning() {
  const SpeechBubbleCommand* speech = Get<SpeechBubble>()->ActiveCommand();
  if (speech && speech->Speaker == this) {
    Get<SpeechBubble>()->Hide();
    LogInfo("[UI] Hiding speech bubble because the active lines appear to be the timer warning");
  }
  if (_pending.Running()) {
    _pending.Stop();
    LogInfo("[UI] Stopped the pending timer warning");
  }
}
