/*
 * Runs the controls of the player's turn: the end-turn button with its countdown, the button that
 * cancels a choice of slot, and the picture lit in his turn. Phase and pass commands decide what
 * they show, while taps send commands stamped with the `TurnIndex` of `TurnTracker`. The countdown
 * is a deadline in `realNow`: a timer command sets it, and `EachFrame` compares it with the clock
 * to draw the fill, start the alarm and end both.
 */
#include "match/hud/turn/TurnControls.h"

#include "cards/EmotePanelEvents.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointers.h"
#include "match/board/CardManager.h"
#include "match/board/TurnTracker.h"
#include "match/hud/turn/Passes.h"
#include "net/NetworkedConnection.h"
#include "net/playback/Player.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"

REGISTER_COMPONENT(EndTurnButton);
REGISTER_COMPONENT(CancelButton);
REGISTER_COMPONENT(PlayerTurnImage);

namespace {
constexpr const char* kTimerOn = "On";

bool IsViewer(const Component& view, PlayerId id) {
  return view.GetService<Player>()->GetOwnerFromId(id) == PlayerSide::Player;
}
}  // namespace

void EndTurnButton::Created() {
  ResetPassButton();
  Listen(&EndTurnButton::OnPhase);
  ListenToPasses(*this, &EndTurnButton::OnPass);
  Listen(&EndTurnButton::OnExpectedPass);
  Listen(&EndTurnButton::OnCardsPlayable);
  Listen(&EndTurnButton::OnTimer);
  ListenToAny<GameOverCommandV2>(*this, &EndTurnButton::StopClock);
  ListenToAny<CardDragEndCommand>(*this, &EndTurnButton::LetGoOfThumb);
  // Both labels stay off until a turn or the energizing phase picks one.
  _textMain->SetEnabled(false);
  _textDisabled->SetEnabled(false);
  _button->clicked.Add(this, &EndTurnButton::OnTap);
}

void EndTurnButton::LetGoOfThumb() {
  Pointers::Of(GetWorld()).LetGoOf(_button->GetObject());
}

void EndTurnButton::OnTap() {
  // Covers a tap made during a drag; `LetGoOfThumb` covers a touch that is still down when the
  // drag ends.
  if (GetService<CardManager>()->GetCardWhere(CardManager::IsDragging)) return;
  DispatchEvent(PlayerEndsTurn{});
  GetService<NetworkedConnection>()->SendCommand(
      PassTurnCommand{.TurnIndex = GetService<TurnTracker>()->TurnIndex});
}

void EndTurnButton::OnPhase(const SetMatchPhaseCommand& command) {
  if (IsPlayersTurn(command)) {
    ShowTurn(IsViewer(*this, command.CurrentPlayerId));
  } else if (command.Phase == "Energize") {
    ShowEnergizing();
  } else if (command.Phase == "Start" || command.Phase == "Round" || command.Phase == "End") {
    // These phases keep the label that was showing. A "Turn" of neither player reaches no branch
    // and changes nothing.
    Freeze();
  }
}

void EndTurnButton::ShowTurn(bool mine) {
  if (!mine) {
    StopClock();
    // Forgotten when the opponent's turn begins, since he is playing again. If he passes in that
    // turn, the flag lasts into the player's own and chooses "END ROUND" and the glow there.
    _opponentIsReady = false;
    _passParticles->SetActive(false);
  }
  // Also serves as the mark of the player's turn for `OnExpectedPass`. `Freeze` leaves it on, so a
  // button frozen by a pass can still be woken.
  _textMain->SetEnabled(mine);
  _textMain->SetText(_opponentIsReady ? "END ROUND" : "READY UP");
  _glowFX->SetActive(_opponentIsReady);
  Light(mine);
  _textDisabled->SetEnabled(!mine);
  _textDisabled->SetText(mine ? "" : "OPPONENT'S TURN");
  _waitingIcon->SetActive(!mine);
  _energizingLook->SetActive(false);
  // A player who has drummed on the grey button doesn't give his turn away.
  if (mine && !_button->IsInteractable()) Pointers::Of(GetWorld()).HasWoken(_button->GetObject());
  // Comes after the check above, which needs the old value to tell a button that wakes from one
  // that was awake already.
  _button->SetInteractable(mine);
}

void EndTurnButton::ShowEnergizing() {
  Freeze();
  StopClock();
  _opponentIsReady = false;
  _textMain->SetEnabled(false);
  _textDisabled->SetEnabled(true);
  _textDisabled->SetText("ENERGIZING!!!");
  _waitingIcon->SetActive(false);
  _energizingLook->SetActive(true);
}

/// At once, so that its label can always be read: half way it would be as bright as its ground.
void EndTurnButton::Light(bool on) {
  _imageBackground->SetActive(on);
  _textMain->SetColor(on ? _labelOnSun : _labelOnDark);
}

// Leaves the labels and the clock alone: after a pass the countdown goes on, so callers that want
// it to end call `StopClock` as well.
void EndTurnButton::Freeze() {
  _button->SetInteractable(false);
  Light(false);
  _glowFX->SetActive(false);
  _passParticles->SetActive(false);
}

void EndTurnButton::OnPass(PlayerId player, bool isDone) {
  if (!IsViewer(*this, player)) {
    // Only remembered: the label and the glow follow at the next `ShowTurn`.
    _opponentIsReady = isDone;
  } else if (isDone) {
    Freeze();
  }
}

void EndTurnButton::OnExpectedPass(const SetPlayerIsExpectedToAutoPassTheirTurnCommand& command) {
  // In his turn there is something left for him to play after all.
  const bool isHisTurn = _textMain->IsEnabled() && IsViewer(*this, command.PlayerId);
  // `ListenToPasses` hands on this command only when a pass is expected, and `OnPass` then freezes
  // the button. The opposite case arrives here and undoes that.
  if (isHisTurn && !command.ExpectedToAutoPass) ShowTurn(true);
}

void EndTurnButton::OnCardsPlayable(const SetCardsPlayableCommand& command) {
  // An empty list counts as nothing to play, because `any_of` is false for it.
  const bool canPlay = std::ranges::any_of(command.cards, &SetCardPlayableState::value);
  if (!canPlay && _button->IsInteractable()) _passParticles->SetActive(true);
}

void EndTurnButton::OnTimer(const ScheduledCommand<SetPlayerTurnTimerCommand>& timer) {
  ResetPassButton();
  const Seconds now = GetWorld().Time().realNow;
  // A grace of 15 s and a bank of 10 s, both untouched, put the deadline 25 s ahead. A paused
  // timer sets none, so `EachFrame` stays idle.
  if (!timer->IsPaused) _deadline = now + timer.TimeLeft(timer->TimeGrace + timer->TimeBank, now);
}

void EndTurnButton::EachFrame() {
  if (!_deadline) return;
  const Seconds remaining = *_deadline - GetWorld().Time().realNow;
  if (remaining <= 0) {
    // Clears the deadline, so the sound plays once and not again in the next frame.
    ResetPassButton();
    GetService<AudioManagerService>()->PlaySfxUI("Time Bank/Time Run Out");
  } else if (remaining < KTimerMax) {
    _timeAnimator->Set(kTimerOn, true);
    // 15 s left fill three quarters; 8 s fill 0.4 and start the alarm. The alarm loops forever, so
    // the check for a running one keeps it from starting anew each frame.
    _imageFill->SetFillAmount(float(remaining / KTimerMax));
    if (remaining < KTimerPanic && !_panicSequence.Running()) StartPanic();
  }
}

void EndTurnButton::StartPanic() {
  _panicSequence = Sequence(this)
                       .Insert(0, FadeTo(*_imagePanic, 0, 0.5).From(1))
                       .Insert(0, ScaleTo(*_imagePanic, _panicScale, 0.5).From(1))
                       .Loops(Forever);
  _imagePanic->SetEnabled(true);
  GetService<AudioManagerService>()->PlaySfxUI("Time Bank/Timer Almost Out");
}

void EndTurnButton::ResetPassButton() {
  _deadline.reset();
  _panicSequence.Stop();
  _imageFill->SetFillAmount(0);
  _imagePanic->SetEnabled(false);
}

void EndTurnButton::StopClock() {
  ResetPassButton();
  // The one place that takes the flag back: a clock that has run out or been set anew leaves it
  // on.
  _timeAnimator->Set(kTimerOn, false);
}

void CancelButton::Created() {
  Listen(&CancelButton::OnSlotsSelectable);
  _cancelButton->clicked.Add(this, &CancelButton::OnTap);
  // Listening comes from `Created` and not from `Enabled`, because the command that shows this
  // object must reach it while it is inactive.
  GetObject().SetActive(false);
}

void CancelButton::OnSlotsSelectable(const SetCardSlotsSelectableCommand& command) {
  GetObject().SetActive(command.card_slots_data.has_value());
  GetService<CardManager>()->ExitCardAssistMode();
}

void CancelButton::OnTap() {
  GetService<NetworkedConnection>()->SendCommand(SelectSlotCommand{
      {.TurnIndex = GetService<TurnTracker>()->TurnIndex}, SelectSlotCommand::kCanceled});
  // Hides at once, without waiting for the server's answer.
  GetObject().SetActive(false);
}

void PlayerTurnImage::Created() {
  Listen(&PlayerTurnImage::OnPhase);
  Listen(&PlayerTurnImage::OnDragBegin);
  Listen(&PlayerTurnImage::OnDragEnd);
  Light(false);
}

void PlayerTurnImage::OnPhase(const SetMatchPhaseCommand& command) {
  // Kept apart from the picture's own state, so that a turn which ends during a drag leaves the
  // picture dark when `OnDragEnd` restores it.
  IsGlowing = command.Phase == "Turn" && IsViewer(*this, command.CurrentPlayerId);
  Light(IsGlowing);
}

void PlayerTurnImage::OnDragBegin(const CardDragBeginCommand&) {
  Light(false);
}

void PlayerTurnImage::OnDragEnd(const CardDragEndCommand&) {
  Light(IsGlowing);
}

void PlayerTurnImage::Light(bool on) {
  Get<Graphic>()->SetEnabled(on);
}
