/*
 * Collects the game mode and the timer setting for a friend match and sends them to the chosen
 * opponent as an invitation. Initialize has to come before Open, since it sets the opponent and
 * restores the earlier choices.
 */
#include "menu/people/MatchOptionsPayload.h"

#include "core/ServiceLocator.h"
#include "core/state/StateKeys.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Toggle.h"
#include "menu/social/WidgetContactCard.h"
#include "net/NetworkedConnection.h"
#include "net/presence/PresenceManager.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/Play.h"

REGISTER_COMPONENT(MatchOptionsPayload);

MatchOptionsPayload::MatchOptionsPayload()
    : OptionsPayload(StateKeys::kMatchOptionsGameMode, StateKeys::kMatchOptionsTimer) {}

void MatchOptionsPayload::Initialize(const PlayerInfoAndStats& invited) {
  opponent = invited;
  RestoreChoices();
  _opponentCard->Initialize(opponent);
}

void MatchOptionsPayload::Open() {
  GetObject().SetActive(true);
  _screen->Open();
}

GameMode MatchOptionsPayload::GetMode() const {
  // The first selected button counts; with none selected the mode is None.
  const auto chosen =
      std::ranges::find_if(_gameModeButtons, [](const auto& button) { return button->IsSelected; });
  return chosen == _gameModeButtons.end() ? GameMode::None : (*chosen)->ModeOption;
}

MatchPreferences MatchOptionsPayload::GetMatchPreferences() const {
  return {
      .GameMode = GetMode(), .GameType = GameType::FriendMatch, .TimerOn = _timerToggle->IsOn()};
}

void MatchOptionsPayload::SendRequest() {
  // Without a connection nothing is sent, and the screen stays as it is.
  if (!GetService<NetworkedConnection>()->IsNetworkAndServerReachable(true)) return;
  PlayWhenSaved(*this, [this] {
    // Opponent and choices are read when this runs, not at the press.
    GetService<PresenceManager>()->SendMatchInvitation(opponent, GetMatchPreferences());
  });
}
