/*
 * Shared part of the match options overlays: a press on a mode button or the timer toggle goes
 * straight into AppState, under the keys the subclass passed in, and RestoreChoices brings it back
 * from there. A failed deck validation closes the overlay.
 */
#include "modes/practice/OptionsPayload.h"

#include "core/GameEventDispatcher.h"
#include "core/state/AppState.h"
#include "data/decks/DeckEvents.h"
#include "engine/ui/controls/Toggle.h"
#include "ui/screens/OverlayScreen.h"

void OptionsPayload::Created() {
  Listen(&OptionsPayload::OnDeckValidationFailed);
  _timerToggle->changed.Add(
      this, [this](bool on) { GetService<AppState>()->SetStateVariable(_timerKey, on); });
  for (const Ref<MatchOptionsModeButton>& mode : _gameModeButtons) {
    mode->Button->clicked.Add(this, [this, mode] { SetMode(mode->ModeOption, Animated::Yes); });
  }
}

void OptionsPayload::RestoreChoices() {
  SetMode(StoredMode(), Animated::No);
  _timerToggle->SetOnSilently(GetService<AppState>()->GetStateVariable(_timerKey, false));
}

GameMode OptionsPayload::StoredMode() const {
  return GetService<AppState>()->GetStateVariable(_modeKey, GameMode::Constructed);
}

// RestoreChoices comes through here too, so the mode it has just read is written back; if none was
// stored, that stores Constructed.
void OptionsPayload::SetMode(GameMode mode, Animated animated) {
  for (const Ref<MatchOptionsModeButton>& button : _gameModeButtons) {
    button->SetSelected(button->ModeOption == mode, animated);
  }
  GetService<AppState>()->SetStateVariable(_modeKey, mode);
}

void OptionsPayload::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}
