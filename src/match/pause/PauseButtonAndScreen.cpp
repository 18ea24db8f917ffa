/*
 * Runs the pause menu of a match and the ways out of it. `_quit` says what the quit button does;
 * it changes through SetQuit, after which ShowButtons works out anew which buttons are seen. A
 * resignation raises `_hasResigned`, and the menu then waits until the game over command comes,
 * ten seconds pass or the player turns out to have played elsewhere. A reconnect in between sends
 * the resignation again. Signing in is a path of its own, which gives up the guest account and
 * logs out.
 */
#include "match/pause/PauseButtonAndScreen.h"

#include "core/GameEventDispatcher.h"
#include "core/IdentityClient.h"
#include "core/ListenToAny.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/ScreenManager.h"
#include "data/player/PlayerInfoService.h"
#include "data/player/TutorialService.h"
#include "data/progression/JourneyService.h"
#include "engine/Log.h"
#include "engine/debug/DebugPanel.h"
#include "engine/device/Device.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Control.h"
#include "net/NetworkedConnection.h"
#include "net/playback/CommandScheduler.h"
#include "net/playback/Player.h"
#include "net/presence/PresenceManager.h"
#include "net/signin/AuthService.h"
#include "progression/journey/JourneyNodeDetails.h"
#include "progression/missions/MissionHubScreen.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/MatchPlayers.h"
#include "protocol/match/MatchSettings.h"
#include "protocol/session/ConnectionEvents.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(PauseButtonAndScreen);
REGISTER_COMPONENT(PauseMenuButton);

namespace {
constexpr Seconds kLongestWaitForResults = 10;
}  // namespace

void PauseButtonAndScreen::Created() {
  // Stays hidden until the chosen pros are shown or a toggle event asks for it.
  _pauseToggleButton->SetActive(false);
}

void PauseButtonAndScreen::Enabled() {
  // The events below only tell of later changes, so the present state is shown once by hand.
  ShowButtons();
  ListenToAny<TutorialCompleted, LocalPlayerInfoUpdated>(*this, &PauseButtonAndScreen::ShowButtons);
  Listen(&PauseButtonAndScreen::OnPlayerId);
  Listen(&PauseButtonAndScreen::OnGameOver);
  Listen(&PauseButtonAndScreen::OnPros);
  Listen(&PauseButtonAndScreen::OnMetaData);
  Listen(&PauseButtonAndScreen::OnTogglePauseButton);
  Listen(&PauseButtonAndScreen::OnConnection);
}

void PauseButtonAndScreen::OnPlayerId(const SetCurrentPlayerIdCommand& command) {
  if (_hasResigned) return;  // he has come back to the match that he has given up
  // In a replay or after the end there is nothing to resign, even for someone who has played.
  const bool onlyWatches = command.value == PlayerId::Spectator ||
                           GetService<CommandScheduler>()->IsReplaying() || _endedGameType;
  SetQuit(onlyWatches ? Quit::Leave : Quit::Resign);
}

void PauseButtonAndScreen::OnGameOver(const GameOverCommandV2& command) {
  // Also the mark that the match is over: a player id that comes later keeps Leave, and Resign
  // sends no resignation for it.
  _endedGameType = command.GameType;
  // Lowered before SetQuit, whose ShowButtons reads it. It also ends the loop in AwaitResults.
  _hasResigned = false;
  SetQuit(Quit::Leave);
}

void PauseButtonAndScreen::OnPros(const ShowSelectedProfessionalsCommand&) {
  _pauseToggleButton->SetActive(true);
}

void PauseButtonAndScreen::OnTogglePauseButton(const TogglePauseButton& event) {
  _pauseToggleButton->SetActive(event.Active);
}

void PauseButtonAndScreen::OnConnection(const ConnectionStateChanged& event) {
  if (!event.IsConnected || !_hasResigned) return;
  auto* connection = GetService<NetworkedConnection>();
  if (connection->HasPlayedElsewhere()) {
    // He has gone on with it there, or begun another.
    _hasResigned = false;
    // As the flag is already down, the quit button comes back, and AwaitResults ends without
    // turning it to Leave.
    SetQuit(Quit::Resign);
  } else {
    // The match goes on, so the server may never have heard of it.
    connection->QuitMatch(false);
  }
}

void PauseButtonAndScreen::OnMetaData(const MatchMetaDataCommand& command) {
  // Its event may be over, and the node gone.
  const JourneyNode& node = GetService<JourneyService>()->GetNode(command.JourneyNodeId);
  _journeyNodeDetails->GetObject().SetActive(node.Id > 0);
  if (node.Id > 0) _journeyNodeDetails->UpdateData(node);
}

void PauseButtonAndScreen::SetQuit(Quit quit) {
  _quit = quit;
  _quitButton->Find<Text>()->SetText(quit == Quit::Leave ? "Leave" : "Resign");
  ShowButtons();
}

void PauseButtonAndScreen::ShowButtons() {
  const bool isTaught = GetService<TutorialService>()->TutorialsCompleted();
  // Both are needed: after a wait in vain `_hasResigned` is still set, but `_quit` is Leave, and
  // the button has to return.
  const bool awaitsResults = _hasResigned && _quit == Quit::Resign;
  _quitButton->GetObject().SetActive(isTaught && !awaitsResults);
  _resignParent->SetActive(awaitsResults);
  _fieldResearchButton->SetActive(isTaught);
  _signInButton->SetActive(IsUserAnonymous());
}

// Signing in deletes the account. So it takes the server's word that there is nothing to lose: a
// player with a name and a collection may have no login either.
bool PauseButtonAndScreen::IsUserAnonymous() const {
  // The player's info and the identity both have to say so. As long as either is absent the answer
  // is no.
  const auto* player = GetService<PlayerInfoService>();
  const Identity::User& user = GetService<IdentityClient>()->User();
  return player->HasLocalPlayerInfo() && player->LocalPlayerInfo().Anonymous && user &&
         user->anonymous;
}

void PauseButtonAndScreen::SetPause(bool paused) {
  // Stores the new state and compares the old one, so a second pause doesn't open the screen
  // again.
  if (std::exchange(_isPaused, paused) == paused) return;
  if (paused) {
    GetService<ScreenManager>()->BringToTop(_screen->GetObject());
    _screen->GetObject().SetActive(true);
    _screen->Open();
  } else {
    // A resume may come while the screen is still opening, so the closing waits for that.
    _screen->OnceOpen([this] { _screen->Close(); });
  }
}

void PauseButtonAndScreen::ClickQuit() {
  switch (_quit) {
    case Quit::Exit:
      // Goes straight out, without the tutorial skip and the analytics event in Resign.
      return GetService<PresenceManager>()->ExitToMainMenu({.inSendMatchQuitCommand = true});
    case Quit::Resign:
      return AskToResign();
    case Quit::Leave:
      Run(Resign(true));
  }
}

void PauseButtonAndScreen::AskToResign() {
  // The popup may outlive the menu, so its actions hold a Ref and test it. IsCurrent keeps the
  // `_quit` of this moment: if the match ends while the question is open, Resign has become Leave
  // and the question no longer applies.
  const Ref<PauseButtonAndScreen> menu = this;
  const auto back = [menu](PopUp&) {
    if (menu) menu->Resume();
  };
  const auto resign = [menu](PopUp&) {
    if (!menu) return;
    menu->Run(menu->Resign(false));
    menu->Resume();
  };
  ShowPopup(*this, "Resign",
            {.BodyText = "Are you sure you want to Resign?",
             .ButtonTexts = {"Back", "Resign"},
             .ColorScheme = PopupData::ColorSchemeOptions::Warning,
             .ConfirmPrompt = true,
             .ButtonActions = {back, resign},
             .IsCurrent = [menu, quit = _quit] { return menu && menu->_quit == quit; }});
}

bool PauseButtonAndScreen::AllowTutorialSkip() const {
  // Needs all three: a guest, a tutorial in progress, and either the remote development server or
  // the editor.
  return IsUserAnonymous() && GetService<PresenceManager>()->ActiveGameType == GameType::Tutorial &&
         (NetworkedConnection::IsServerRemoteDev() || Device::Current().application.inEditor);
}

Task PauseButtonAndScreen::Resign(bool exitToMainMenu) {
  auto* presence = GetService<PresenceManager>();
  // Read before anything is awaited or left, because the analytics event at the end still needs
  // it. A finished match gives its own type rather than the active one.
  const GameType type = _endedGameType.value_or(presence->ActiveGameType);
  if (AllowTutorialSkip()) co_await GetService<TutorialService>()->DEV_CompleteTutorial();
  // A tutorial is left at once even by resigning, as no results are awaited for it.
  if (exitToMainMenu || type == GameType::Tutorial) {
    presence->ExitToMainMenu({.inSendMatchQuitCommand = true});
  } else if (!_endedGameType) {
    GetService<NetworkedConnection>()->QuitMatch(false);
    // Has to be set before the next two calls: ShowButtons would keep the quit button, and
    // AwaitResults would end at its first test.
    _hasResigned = true;
    ShowButtons();
    // Runs beside this task, so the event below doesn't wait up to ten seconds for the results.
    Run(AwaitResults());
  }
  // Sent on each way through here. A player who leaves a tutorial sends "matchQuit_Tutorial", a
  // spectator "spectateQuit_" and the type.
  const bool watches = GetService<Player>()->currentId == PlayerId::Spectator;
  AnalyticsWrapper::PublishAnalyticsEvent(
      *this, (watches ? "spectateQuit_" : "matchQuit_") + EnumName(type));
}

// Nobody is kept in a match that he has given up, nor shown the rest of it.
Task PauseButtonAndScreen::AwaitResults() {
  auto* scheduler = GetService<CommandScheduler>();
  // Real time, so the speed of the game doesn't change how long he waits.
  Pause patience(kLongestWaitForResults, Pause::Clock::Real);
  while (_hasResigned && !patience.Over()) {
    // The end is already here but still queued behind the rest of the match. Once it has played,
    // OnGameOver lowers the flag and the loop ends.
    if (scheduler->Holds(typeid(GameOverCommandV2))) scheduler->CatchUp();
    co_await NextFrame();
  }
  // Still raised means that the patience ran out. The flag stays up, so a reconnect sends the
  // resignation again even though the button now says Leave.
  if (_hasResigned) SetQuit(Quit::Leave);
}

void PauseButtonAndScreen::ClickSignIn() {
  // A second tap while the first is at work does nothing.
  if (!_signIn.Running()) _signIn = Run(SignIn());
}

Task PauseButtonAndScreen::SignIn() {
  auto* presence = GetService<PresenceManager>();
  // Tested again, since the button only shows what was true at the last ShowButtons.
  if (!IsUserAnonymous()) {
    LogError("[Tutorial] Trying to sign in during tutorial while on a non-anonymous account!");
    presence->ExitToMainMenu({.inSendMatchQuitCommand = true});
    co_return;
  }
  // Comes before the cleanup, so that the scene is taken down behind the loading screen.
  DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Splash, {}});
  presence->CleanupScene(false);
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "menu_sign_in", {{"isAnonymous", "true"}});
  // An account that is linked to a login isn't deleted, only logged out below.
  if (!GetService<IdentityClient>()->IsUserLinkedToAuth()) {
    const auto deleted = co_await GetService<AuthService>()->DeleteGuest();
    // A call that failed has no value to read, so it counts as Unknown.
    const auto error = deleted.Succeeded() ? deleted.Value() : AuthService::AuthErrorType::Unknown;
    if (error == AuthService::AuthErrorType::None) co_return;  // which has logged him out
    LogError("[Tutorial] The guest account could not be deleted: {}", EnumName(error));
  }
  // Reached with a linked account or after a failed deletion: the player is logged out all the
  // same.
  GetService<NetworkedConnection>()->LogOutAndExitToConnectionLanding();
  DispatchEvent(HideLoadingScreenCommand{*this});
}

void PauseButtonAndScreen::ClickReportBug() {
  // Set by hand, because the screen is switched off at once instead of through SetPause. If it
  // stayed true, the next pause would count as a repeat and open nothing.
  _isPaused = false;
  _screen->GetObject().SetActive(false);  // the report's picture shows the match
  OpenBugReporter(*this);
}

void PauseButtonAndScreen::OpenBugReporter(const Component& context) {
  DebugPanel::Of(context.GetWorld()).Open(DebugPanel::Tab::BugReport);
}

void PauseButtonAndScreen::ClickMissions() {
  OpenMissionsAbove(*_screen);
}

void PauseMenuButton::Open() {
  // Without a pause menu in the world the button does nothing.
  if (auto* menu = GetWorld().Find<PauseButtonAndScreen>()) menu->SetPause(true);
}

void OpenMissionsAbove(const Component& screen) {
  // Offline, the missions stay closed and the screen below remains as it is.
  if (!screen.GetService<NetworkedConnection>()->IsNetworkAndServerReachable(true)) return;
  screen.GetService<ScreenManager>()->Get<MissionHubScreen>(
      [](MissionHubScreen& hub) { hub.Open(); }, {.OriginCanvas = UiRoot::Of(screen.GetObject())});
}
