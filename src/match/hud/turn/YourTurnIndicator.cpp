/*
 * Turns the phases of a match into a band with a few words that leaves by itself. A phase picks
 * the look and the words, Show starts the animators anew, and a Close task then sends the band out
 * and hides it. `_closing` holds that one pending way out, so Show, MakeWay and the End phase stop
 * it before they go on.
 */
#include "match/hud/turn/YourTurnIndicator.h"

#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "net/playback/Player.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/Turns.h"

REGISTER_COMPONENT(YourTurnIndicator);

void YourTurnIndicator::Enabled() {
  _animator->GetObject().SetActive(false);
  Listen(&YourTurnIndicator::OnPhase);
  Listen(&YourTurnIndicator::OnPass);
  ListenToAny<CardDragBeginCommand>(*this, &YourTurnIndicator::MakeWay);
}

bool YourTurnIndicator::IsShowing() const {
  return _animator->GetObject().IsActive();
}

void YourTurnIndicator::OnPhase(const SetMatchPhaseCommand& command) {
  const PlayerId viewer = GetService<Player>()->currentId;
  const bool watches = viewer == PlayerId::Spectator;
  // A spectator has no turn of his own, so he gets neither "YOUR TURN" nor its sound.
  const bool mine = !watches && command.CurrentPlayerId == viewer;
  if (command.Phase == "Turn" && mine) {
    Show("Turn", "YOUR TURN", command.OpponentPassed ? "OPPONENT PASSED" : "");
    GetService<AudioManagerService>()->PlaySfxUI("Your Turn");
  } else if (command.Phase == "Round") {
    const char* first = mine ? "YOU GO FIRST" : "OPPONENT GOES FIRST";
    // Index counts from zero: 0 reads "ROUND 1".
    Show("Round", Texts::Say("ROUND {0}", {int64_t(command.Index) + 1}), watches ? "" : first);
  } else if (command.Phase == "Energize") {
    Show("Energize", "ENERGIZE");
  } else if (command.Phase == "End") {
    // Stopping the task also drops the Hide at its end, so the band is hidden here directly.
    _closing.Stop();
    Hide();
  }
}

void YourTurnIndicator::OnPass(const SetPlayerHasPassedTheirTurnCommand& command) {
  if (command.value && command.player_id == GetService<Player>()->currentId) MakeWay();
}

void YourTurnIndicator::MakeWay() {
  // A round or Energize band stays its full time, and a band that has left "In" isn't sent out
  // twice.
  if (!_look->IsIn("Turn") || !_animator->IsIn("In")) return;
  _closing.Stop();
  _closing = Run(Close(0));
}

void YourTurnIndicator::Show(std::string_view look, const std::string& words,
                             const std::string& note) {
  _closing.Stop();
  _tmpText->SetText(words);
  _noteText->SetText(note);
  _note->SetActive(!note.empty());
  // Off and on: a band that is on its way out comes in anew.
  for (Animator* part : {_shade.Get(), _animator.Get()}) {
    if (!part) continue;
    part->GetObject().SetActive(false);
    part->GetObject().SetActive(true);
  }
  _look->Play(look);
  // One second until the trigger and half a second to leave: hidden after about 1.5 seconds, or
  // 0.5 from MakeWay.
  _closing = Run(Close(1));
}

Task YourTurnIndicator::Close(Seconds after) {
  co_await Pause(after);
  _animator->Trigger("Close");
  if (_shade) _shade->Trigger("Close");
  co_await Pause(0.5);
  Hide();
}

void YourTurnIndicator::Hide() {
  if (_shade) _shade->GetObject().SetActive(false);
  _animator->GetObject().SetActive(false);
}
