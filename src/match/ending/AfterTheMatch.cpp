// Where the results lead: the report, the screens of the modes, and the ways out.

#include "core/ServiceLocator.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/game/GameModeDatabaseService.h"
#include "data/modes/CentralCircuitService.h"
#include "data/modes/PvpChallengeService.h"
#include "data/progression/JourneyService.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "match/ending/WinScreenAnimator.h"
#include "match/pause/PauseButtonAndScreen.h"
#include "menu/dashboard/ScreenDashboard.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "modes/challenges/PVPChallengeScreen.h"
#include "modes/daily/DailyChallengeScreen.h"
#include "modes/run/CentralCircuitScreens.h"
#include "modes/run/CentralCircuitSummaryScreens.h"
#include "net/NetworkedConnection.h"
#include "net/playback/Player.h"
#include "net/presence/PresenceManager.h"
#include "progression/journey/JourneyNodeDetailsScreen.h"
#include "protocol/lobby/MatchRequests.h"
#include "ui/ways/Play.h"

namespace {
/// Lead the player on in the menu, still under the loading screen. They are a service because the
/// results are gone by then.
class MenuShortcuts : public Component, public IContainerService {
 public:
  // Asks for the dashboard and ends without waiting for it, unlike LoadByteZone.
  Task LoadDeckBuilder() {
    GetService<ScreenManager>()->Get<ScreenDashboard>(&ScreenDashboard::OpenCurrentDeckBuilder);
    co_return;
  }

  Task LoadByteZone() {
    if (!GetService<NetworkedConnection>()->IsNetworkAndServerReachable(true)) co_return;
    // The service may be used more than once. What an earlier visit left is cleared, or the wait
    // below could end at once on an old screen or an old failure.
    _arcade = {};
    _hasFailed = false;
    GetService<ScreenManager>()->Get<ByteZoneScreen>(
        [this](ByteZoneScreen& arcade) {
          _arcade = arcade;
          arcade.Open();
        },
        {.OnFailed = [this] { _hasFailed = true; }});
    Pause patience(kPatience);
    // Ends when the screen is open, when it has failed, or after ten seconds, so a screen that
    // never comes can't hold up whoever awaits this.
    co_await Until([&] { return _hasFailed || (_arcade && _arcade->IsOpen()) || patience.Over(); });
  }

 private:
  static constexpr Seconds kPatience = 10;
  Ref<ByteZoneScreen> _arcade;
  bool _hasFailed = false;
};
}  // namespace

// Sends the analytics of the finished match. The flag in AppState is set before anything is sent,
// so further calls do nothing while it stands. A spectator sends only that he has finished
// watching, since he has no balances or rating of his own here.
void WinScreenAnimator::ReportResult() const {
  auto* state = GetService<AppState>();
  if (state->GetStateVariable(StateKeys::kLoggedMatchFinishAnalytics, false)) return;
  state->SetStateVariable(StateKeys::kLoggedMatchFinishAnalytics, true);
  const std::string type = EnumName(_gameOverCommand.GameType);
  if (IsSpectator())
    return AnalyticsWrapper::PublishAnalyticsEvent(*this, "spectateFinish_" + type);

  const PlayerGameResult& result = LocalResult();
  // Only gains are logged: 120 before and 150 now logs 30, while an equal or smaller balance logs
  // nothing.
  const auto earned = [this](Currency currency, int32_t before, int32_t now) {
    if (now <= before) return;
    AnalyticsWrapper::LogEarnedVirtualCurrency(*this, currency, now - before, "match_complete");
  };
  earned(Currency::Premium, result.PremiumBalancePrev, result.PremiumBalanceCurr);
  earned(Currency::Tavo, result.TavoBalancePrev, result.TavoBalanceCurr);
  earned(Currency::Token, result.TokenBalancePrev, result.TokenBalanceCurr);
  if (_gameOverCommand.WasRanked && DidLocalPlayersRatingChange(result)) {
    const int32_t rating = result.StatsCurr.Rating;
    // The name is chosen by the rating, not by the rank: going from 1200 to 1210 is ranked_up even
    // when both lie in the same rank.
    AnalyticsWrapper::PublishAnalyticsEvent(
        *this, rating > result.StatsPrev.Rating ? "ranked_up" : "ranked_down",
        {{"rating", rating}});
  }
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "matchFinish_" + type);
}

// The screens of the modes.

const WinScreenAnimator::FollowUp* WinScreenAnimator::FollowUpOf(GameType type) {
  // Static, because pointers into it are returned.
  static constexpr FollowUp kFollowUps[] = {
      {GameType::DailyChallenge, &WinScreenAnimator::ShowDailyChallengeV2},
      {GameType::PvpChallenge, &WinScreenAnimator::ShowPvpChallenge},
      {GameType::Journey, &WinScreenAnimator::ShowJourneyNode},
      {GameType::Practice, &WinScreenAnimator::ShowButtons},
      {GameType::FriendMatch, &WinScreenAnimator::ShowButtons},
      {GameType::Tutorial, nullptr},
  };
  const auto* found = std::ranges::find(kFollowUps, type, &FollowUp::type);
  return found == std::end(kFollowUps) ? nullptr : found;
}

// Only for types that aren't in the table. Practice and friend matches have an entry, so they end
// with buttons but don't offer another match.
bool WinScreenAnimator::OffersAnotherMatch() const {
  return !_shouldShowCentralCircuitButton && !IsSpectator() &&
         !FollowUpOf(_gameOverCommand.GameType);
}

// Whether the buttons come without a mode's screen before them. The run's button rules first, then
// a spectator counts as having no follow-up, as does a type that isn't listed. The tutorial gives
// false, since its open is null and not ShowButtons.
bool WinScreenAnimator::EndsWithButtons() const {
  if (_shouldShowCentralCircuitButton) return false;
  const FollowUp* next = IsSpectator() ? nullptr : FollowUpOf(_gameOverCommand.GameType);
  return !next || next->open == &WinScreenAnimator::ShowButtons;
}

bool WinScreenAnimator::LeadsToModeScreen() const {
  // The tutorial is excluded by name: it has neither buttons nor a screen, so EndsWithButtons
  // alone would count it among the modes with a screen.
  return !EndsWithButtons() && _gameOverCommand.GameType != GameType::Tutorial;
}

// Makes a callback from one of the methods here. A screen may call it after the results are gone;
// the reference is empty then, and the call does nothing.
std::function<void()> WinScreenAnimator::Later(void (WinScreenAnimator::*operation)()) {
  return [results = Ref<WinScreenAnimator>(this), operation] {
    if (results) std::invoke(operation, *results);
  };
}

// Gets a screen and lets fill set it up. If that fails, the buttons appear instead, so the player
// isn't left without a way on.
template <class Screen, class Fill>
void WinScreenAnimator::OpenScreen(Fill fill) {
  GetService<ScreenManager>()->Get<Screen>(std::move(fill),
                                           {.OnFailed = Later(&WinScreenAnimator::ShowButtons)});
}

// Takes the cases in the same order as EndsWithButtons: the run, the spectator, the table. The two
// have to agree, because the shortcuts are shown on the word of LeadsToModeScreen, before the
// screen is chosen. A type that isn't listed opens nothing here, and neither does the tutorial.
void WinScreenAnimator::OpenFollowUp() {
  if (LeadsToModeScreen()) ShowShortcuts(true);  // which uncovers them as it closes
  if (_shouldShowCentralCircuitButton) return ShowCentralCircuit();
  if (IsSpectator()) return ShowButtons();
  const FollowUp* next = FollowUpOf(_gameOverCommand.GameType);
  if (next && next->open) std::invoke(next->open, *this);
}

void WinScreenAnimator::ShowPvpChallenge() {
  // It may have ended during the match.
  if (!GetService<PvpChallengeService>()->GetPvpChallenge(_gameOverCommand.ChallengeId))
    return ShowButtons();
  // The lambda takes copies and a guarded callback instead of this, as the screen may arrive when
  // the results are gone.
  OpenScreen<PVPChallengeScreen>([closed = Later(&WinScreenAnimator::ShowButtons),
                                  id = _gameOverCommand.ChallengeId](PVPChallengeScreen& screen) {
    screen.GetObject().SetActive(true);
    screen.Init(id);
    screen.SetOnClose(closed);
    screen.Open();
  });
}

void WinScreenAnimator::ShowJourneyNode() {
  // Its event may have ended during the match.
  if (!GetService<JourneyService>()->UnlockedNodes().contains(_gameOverCommand.JourneyNodeId))
    return ShowButtons();
  const bool won = GetService<Player>()->currentId == _gameOverCommand.WinnerId;
  OpenScreen<JourneyNodeDetailsScreen>(
      [closed = Later(&WinScreenAnimator::ShowButtons), won,
       id = _gameOverCommand.JourneyNodeId](JourneyNodeDetailsScreen& screen) {
        screen.Init(id, won);
        screen.SetOnClose(closed);
        screen.Open();
      });
}

// Picks the screen by how the run stands. Losses are looked at first: if three are allowed, the
// third opens the partial clear whatever the wins. Both summaries close into leaving the match,
// while the map of a run that goes on closes into LeaveRunsMap and has a leave button besides.
void WinScreenAnimator::ShowCentralCircuit() {
  const auto leave = Later(&WinScreenAnimator::ClickLeave);
  // Takes any screen type, so that one lambda fills both summaries.
  const auto summary = [leave](auto& screen) {
    screen.Initialize();
    screen.SetOnClose(leave);
  };
  const CentralCircuitStatus& run = GetService<CentralCircuitService>()->Status();
  if (run.Losses == run.MaxLosses) return OpenScreen<CentralCircuitPartialClearScreen>(summary);
  if (run.Wins == run.MaxWins) return OpenScreen<CentralCircuitFullClearScreen>(summary);
  OpenScreen<ScreenCentralCircuitProgress>(
      [leave, closed = Later(&WinScreenAnimator::LeaveRunsMap)](ScreenCentralCircuitProgress& map) {
        map.Initialize();
        map.ShowLeaveButton(leave);
        map.SetOnClose(closed);
      });
}

void WinScreenAnimator::LeaveRunsMap() {
  // That this match has ended the run may be heard only now.
  const auto state = GetService<CentralCircuitService>()->Status().CurrentState();
  // For a finished run ShowCentralCircuit reads the counts again, and opens a summary if they have
  // reached a limit by now.
  state == CentralCircuitStatus::State::Finished ? ShowCentralCircuit() : ShowButtons();
}

void WinScreenAnimator::ShowDailyChallengeV2() {
  const CarouselMessage challenge =
      GetService<GameModeDatabaseService>()->GetCarouselMessage(GameMode::Scenario);
  // A message without a game mode has no challenge to open.
  if (challenge.GameData.GameMode == GameMode::None) return ShowButtons();
  OpenScreen<DailyChallengeScreen>(
      [challenge, entry = LocalResult().RewardEntry, label = _wasVictory ? "PLAY AGAIN" : "RETRY",
       closed = Later(&WinScreenAnimator::ShowButtons)](DailyChallengeScreen& screen) {
        screen.SetOnClose(closed);
        screen.NetworkInjectData(challenge, entry, label);
        screen.Open();
      });
}

// The ways out.

void WinScreenAnimator::ClickLeave() {
  auto* presence = GetService<PresenceManager>();
  // A click during a transition is dropped, so a double click can't start a second exit.
  if (!presence->IsTransitioning()) presence->ExitToMainMenu({.inSendMatchQuitCommand = true});
}

void WinScreenAnimator::ClickPlayAgain() {
  // A player whose deck is drafted needs none of his own.
  if (_gameOverCommand.GameType == GameType::TeamBuilder) {
    return PlayNext(MatchPlayTeamBuilderRequest{});
  }
  // The request is sent from the callback, and PlayNext looks at the transition only then, not at
  // the time of the click.
  PlayWhenReady(*this, [this] { PlayNext(MatchPlayRankedRequest{}); });
}

void WinScreenAnimator::PlayNext(const AnyCommand& request) {
  auto* presence = GetService<PresenceManager>();
  if (!presence->IsTransitioning()) presence->PlayGame(request);
}

void WinScreenAnimator::ClickMissions() {
  OpenMissionsAbove(*this);
}

void WinScreenAnimator::ClickByteZone() {
  // Whoever goes there needn't be told on his way through the menu that it has opened.
  GetService<AppState>()->SetStateVariable(StateKeys::kFtueUnlockByteZone, true);
  LeaveFor([shortcuts = GetService<MenuShortcuts>()] { return shortcuts->LoadByteZone(); });
}

void WinScreenAnimator::LeaveToEditDeck() {
  // Asked before LeaveFor, which would replace a routine that is already waiting for the menu.
  if (!IsActiveAndEnabled() || GetService<PresenceManager>()->IsTransitioning()) return;
  LeaveFor([shortcuts = GetService<MenuShortcuts>()] { return shortcuts->LoadDeckBuilder(); });
}

// Leaves for the main menu with something to do there. The routine is stored before the exit
// begins, so it is in place however soon the menu has loaded.
void WinScreenAnimator::LeaveFor(std::function<Task()> onceInMenu) {
  GetService<AppState>()->SetMemoryCacheVariable<PresenceManager::PostSceneLoadRoutine>(
      StateKeys::PostSceneLoadRoutine, std::move(onceInMenu));
  GetService<PresenceManager>()->ExitToMainMenu({.inSendMatchQuitCommand = true});
}
