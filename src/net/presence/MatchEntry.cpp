// How the player gets into a match, back into it, and out of it.

#include "core/GameEventDispatcher.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/SceneLoader.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "net/NetworkedConnection.h"
#include "net/playback/CommandScheduler.h"
#include "net/playback/Player.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/match/GameOver.h"
#include "protocol/session/ConnectionEvents.h"
#include "protocol/session/Session.h"

namespace {
constexpr int kRetryMilliseconds = 500;
constexpr Seconds kLongestWaitForMatch = 10;
constexpr Seconds kLongestRejoin = 10;
constexpr MatchQuitCommand kLeave{.TerminateConnection = true};
}  // namespace

void PresenceManager::ListenForMatches() {
  Listen(&PresenceManager::OnSessionStartResponse);
  Listen(&PresenceManager::OnMatchJoinResponse);
  Listen(&PresenceManager::OnRequestFailed);
  Listen(&PresenceManager::OnMatchIdCommand);
  Listen(&PresenceManager::OnGameModeSelected);
  Listen(&PresenceManager::OnGameOverCommand);
  Listen(&PresenceManager::HandleCancelMatchmakingResponse);
  Listen(&PresenceManager::OnPlayerLogOut);
}

// In.

bool PresenceManager::PlayGame(const AnyCommand& inRequest) {
  // The menu takes taps until the match scene has loaded. Each would begin the load anew, and ask
  // the server for another match. An invitation that is accepted meanwhile does count.
  const bool isLeavingMenu =
      IsTransitioning() && _currentSceneInfo.Scene == SceneLoader::kGameSceneName &&
      GetService<SceneLoader>()->CurrentScene() == SceneLoader::kMenuSceneName;
  const bool isInvitation = inRequest.As<MatchInvitationUserMessage>();
  if (isLeavingMenu && !isInvitation) {
    LogInfo("[PRS] Ignoring PlayGame: the player is on his way to a match");
    return true;
  }
  // Invitations have checked this before.
  if (!isInvitation && !GetService<NetworkedConnection>()->IsNetworkAndServerReachable(true)) {
    return false;
  }
  _explanation.Stop();
  _asking.Stop();
  // Whoever wants another match is through with the results of this one.
  const bool isThrough =
      _lastWord.As<MatchQuitCommand>() || _currentSceneInfo.Scene == SceneLoader::kGameSceneName;
  _lastWord = isThrough ? AnyCommand(kLeave) : AnyCommand();
  _asking = Run(AskForMatch(inRequest));
  return true;
}

Task PresenceManager::AskForMatch(AnyCommand request) {
  if (!request) {
    LogError("[PRS] PlayGame supplied null command.");
    co_return;
  }
  auto* state = GetService<AppState>();
  state->SetStateVariable(StateKeys::kEmotesMuted, false);
  if (ShouldPreloadMatchScene(request)) {
    const PreMatchInfo info = GetPreMatchInfoForCommand(request);
    Transition(GameSceneInfo, [this, info] { DispatchEvent(info); });
  }
  co_await Send(request);
  state->SetStateVariable(StateKeys::kPlayedFirstMatch, true);
}

Task PresenceManager::Send(AnyCommand request) {
  auto* connection = GetService<NetworkedConnection>();
  // Until there is a session, his last word is still the one before, with which that begins.
  co_await connection->Settled();
  if (connection->ShowAlertPopups()) {
    co_await Until([connection] { return connection->State() == LineState::Ready; });
  }
  // However weak the line is, nothing of a match that he was led back to is told in the new one.
  auto* queue = GetService<CommandScheduler>();
  Pause patience(kLongestRejoin, Pause::Clock::Real);
  co_await Until([&] {
    return (_awaited != Awaited::MatchInVain && !queue->HearsWhatHeMissed()) || patience.Over();
  });
  queue->DropMatch();
  LogInfo("[PRS] Requesting to play game: {}", request.Name());
  _lastWord = request;  // the answer may be here before this goes on
  co_await connection->SendCommandUntilSuccess(request, kRetryMilliseconds);
  LogInfo("[PRS] play game request successful: {}", request.Name());
}

void PresenceManager::Say(AnyCommand word) {
  _lastWord = word;
  GetService<NetworkedConnection>()->SendCommand(word);
}

bool PresenceManager::GoesOnAsking() {
  if (_asking.Running()) return true;
  if (!AsksForMatch() || WaitsInVain()) return false;
  _asking = Run(Send(_lastWord));
  return true;
}

bool PresenceManager::WaitsInVain() const {
  return _lastWord.As<MatchInvitationUserMessage>() && !_invitations->IsWaiting();
}

PreMatchInfo PresenceManager::GetPreMatchInfoForCommand(const AnyCommand& inRequest) {
  PreMatchInfo info{.StatusKey = "game.loading"};
  if (inRequest.As<MatchPlayDailyChallengeRequest>()) {
    info = {.GameMode = GameMode::Scenario, .StatusKey = "game.mode.dailyChallenge"};
  } else if (const auto* practice = inRequest.As<MatchPlayPracticeRequest>()) {
    info = {.GameMode = practice->GameMode, .StatusKey = "game.mode.practice"};
  } else if (inRequest.As<MatchPlayRankedRequest>()) {
    info = {.GameMode = GameMode::Constructed,
            .Ranked = true,
            .StatusKey = "game.matchmaking.searching",
            .CanCancelFromWaiting = true};
  } else if (inRequest.As<MatchPlayTeamBuilderRequest>()) {
    info = {.GameMode = GameMode::TeamBuilder,
            .StatusKey = "game.mode.teamBuilder",
            .CanCancelFromWaiting = true};
  } else if (inRequest.As<MatchPlayPvpChallengeRequest>()) {
    info = {.GameMode = GameMode::Scenario,
            .StatusKey = "game.matchmaking.searching",
            .CanCancelFromWaiting = true};
  } else if (const auto* invitation = inRequest.As<MatchInvitationUserMessage>()) {
    info = {.GameMode = invitation->Preferences.GameMode,
            .Ranked = invitation->Preferences.Ranked,
            .StatusKey = IsSender(*invitation) ? "game.matchmaking.matchRequestSent"
                                               : "game.matchmaking.matchRequestAccepted",
            .CanCancelFromWaiting = true,
            .MatchInvitation = *invitation};
  } else if (inRequest.As<MatchJoinRequest>()) {
    info = {.Spectating = true, .CanCancelFromWaiting = true};
  }
  return PreMatchInfoCache = info;
}

void PresenceManager::OnMatchJoinResponse(const MatchJoinResponse& response) {
  if (response.ErrorMsg.empty()) return;
  LogInfo("$[PRS] OnMatchJoinResponse had an error: {}", response.ErrorMsg);
  // He has gone ahead to the match's scene, and would wait there.
  if (_lastWord.As<MatchJoinRequest>()) ExitToMainMenu({});
  // A player who has given up waiting is doing something else by now.
  const bool isInMenu = _currentSceneInfo.Scene == SceneLoader::kMenuSceneName;
  if (isInMenu && !_lastWord) ExplainInMenu("Too Late", response.ErrorMsg);
}

void PresenceManager::OnRequestFailed(const RequestFailedCommand& failed) {
  if (failed.CommandType != _lastWord.Name() || !IsWaitingForMatch()) return;
  const bool keepsSearching = !AsksForMatch();
  _lastWord = {};
  if (keepsSearching) return;  // he can try again to cancel
  ExitToMainMenu({});
  ExplainInMenu("Something Went Wrong", "Please try again.");
}

bool PresenceManager::IsWaitingForMatch() const {
  // A spectator still waits while the players choose their pros.
  return _currentSceneInfo.Scene == SceneLoader::kGameSceneName &&
         (ActiveGameType == GameType::Unknown || PreMatchInfoCache.Spectating);
}

bool PresenceManager::IsInMatch() const {
  return _currentSceneInfo.Scene == SceneLoader::kGameSceneName &&
         ActiveGameType != GameType::Unknown;
}

void PresenceManager::OnMatchIdCommand(const MatchIdCommand& command) {
  // A slow server may begin it after the player has given up waiting. Nobody would play it, and its
  // end would be told in his next match.
  if (_currentSceneInfo.Scene == SceneLoader::kMenuSceneName) {
    LogInfo("[PRS] Leaving a match that the player doesn't wait for any more");
    return Say(kLeave);
  }
  const auto* watch = _lastWord.As<MatchJoinRequest>();
  const bool watchesAgain = watch && watch->matchId == CurrentMatch;
  if (command.MatchId == CurrentMatch && !watchesAgain) {
    if (_lastWord.As<MatchQuitCommand>()) return;  // a late command doesn't take that back
    if (AsksForMatch() && !_lastWord.As<MatchInvitationUserMessage>()) {
      LogInfo("[PRS] Asking again: the server has led the player back to the match before");
      PlayGame(AnyCommand(_lastWord));
      return;
    }
  }
  _lastWord = {};
  CurrentMatch = command.MatchId;
  auto* state = GetService<AppState>();
  // After a restart of the game the player may come back to a match that was reported before.
  if (state->GetStateVariable(StateKeys::kLoggedMatch, "") == CurrentMatch) return;
  state->SetStateVariable(StateKeys::kLoggedMatch, CurrentMatch);
  state->SetStateVariable(StateKeys::kLoggedMatchBeginAnalytics, false);
  state->SetStateVariable(StateKeys::kLoggedMatchFinishAnalytics, false);
}

void PresenceManager::OnGameModeSelected(const GameModeSelectedCommand& command) {
  ActiveGameType = command.GameType;
  ActiveGameMode = command.game_mode_selected.id;
  auto* state = GetService<AppState>();
  // A player who comes back to his match hears this again.
  if (!state->GetStateVariable(StateKeys::kLoggedMatchBeginAnalytics, false)) {
    const bool watches = GetService<Player>()->currentId == PlayerId::Spectator;
    AnalyticsWrapper::PublishAnalyticsEvent(
        *this, (watches ? "spectateBegin_" : AnalyticsWrapper::MatchBeginPrefix) +
                   EnumName(ActiveGameType));
    state->SetStateVariable(StateKeys::kLoggedMatchBeginAnalytics, true);
  }
}

// Back in.

void PresenceManager::OnSessionStartResponse(const SessionStartResponse& response) {
  if (!response.Error.empty()) return;
  LogInfo("[PRS] OnSessionStartResponse");
  _awaited = Awaited::Place;
  if (response.PlayedElsewhere) {
    _lastWord = {};
    _invitations->HearAnew();
  }
  const bool hasLeft = _lastWord.As<MatchQuitCommand>();
  if (response.RejoinMatch && !hasLeft) return RejoinMatch(response.Spectating);

  if (response.RejoinMatch || _lastWord.As<CancelMatchmakingRequest>()) {
    Say(_lastWord);
  } else if (hasLeft) {
    _lastWord = {};
  } else if (IsInMatch() && !(PreMatchInfoCache.Spectating && response.PlayedElsewhere)) {
    // Whoever watched may have left on another device: then it goes on.
    ExplainInMenu("Too Late", "This match is over.");
  }
  CurrentMatch = KLobbyString;
  GetService<AppState>()->SetStateVariable(StateKeys::kLastTutorialRoutine, "");
}

void PresenceManager::RejoinMatch(bool spectating) {
  // A request for a new match that is still being sent would take the player out of this one.
  _asking.Stop();
  _awaited = Awaited::Match;
  PreMatchInfoCache = {.Spectating = spectating};
  auto* connection = GetService<NetworkedConnection>();
  // Away from the board he has kept nothing of what he was told, and must hear it all. So must a
  // player who waits for another match: what he heard last may be of the one before.
  if (_currentSceneInfo.Scene != SceneLoader::kGameSceneName || AsksForMatch()) {
    connection->LastSyncId = -1;
  }
  GetService<CommandScheduler>()->HearWhatHeMissed();
  connection->SendCommand(
      MatchRejoinRequest{.LastSyncId = connection->LastSyncId, .MatchId = CurrentMatch});
}

// Out.

void PresenceManager::OnGameOverCommand(const GameOverCommandV2&) {
  ActiveGameType = GameType::Unknown;
  ActiveGameMode = GameMode::None;
}

void PresenceManager::RequestToQuitMatchmaking() {
  const bool isUnheard = IsSettingOut();
  _asking.Stop();
  // A player who waits for a friend, or only to watch, has no match that he could lose by leaving.
  if (_invitations->IsWaiting() || PreMatchInfoCache.Spectating) {
    return ExitToMainMenu({.inSendMatchQuitCommand = true});
  }
  // His request may just have gone out.
  if (!isUnheard && GetService<NetworkedConnection>()->State() == LineState::Ready) {
    // If it is refused, the player sees that the search goes on, and can ask again.
    LogInfo("[PRS] Requesting to quit matchmaking.");
    Say(CancelMatchmakingRequest{});
    Run(LeaveUnlessMatchBegins());
    return;
  }
  // He may have left a match for this search, of which the server hasn't heard either.
  const bool hasLeft = _lastWord.As<MatchQuitCommand>();
  if (!hasLeft) _lastWord = CancelMatchmakingRequest{};
  ExitToMainMenu({.inSendMatchQuitCommand = hasLeft});
}

void PresenceManager::HandleCancelMatchmakingResponse(const CancelMatchmakingResponse& response) {
  if (!_lastWord.As<CancelMatchmakingRequest>()) return;  // he waits for something else by now
  if (!response.Success) {
    return LogWarning("[PRS] Cancel matchmaking response was not successful, {}",
                      response.ToString());
  }
  LogInfo("[PRS] Cancel matchmaking response was successful, {}", response.ToString());
  _lastWord = {};
  if (IsWaitingForMatch()) ExitToMainMenu({});
}

// When it is too late to cancel, his match has begun: its first command has come, though it may
// have to wait for others. If not, or if there is no answer, the line may be dead. Quitting the
// match would cost a rating that he never played for: the next session takes him there, or ends the
// search.
Task PresenceManager::LeaveUnlessMatchBegins() {
  const auto* queue = GetService<CommandScheduler>();
  Pause patience(kLongestWaitForMatch, Pause::Clock::Real);
  const auto givesUp = [this] {
    return _lastWord.As<CancelMatchmakingRequest>() && IsWaitingForMatch();
  };
  co_await Until(
      [&] { return !givesUp() || (patience.Over() && !queue->Holds(typeid(MatchIdCommand))); });
  if (!givesUp()) co_return;
  ExitToMainMenu({});
  GetService<NetworkedConnection>()->BeginAnew();
}

void PresenceManager::RejoinSearch() {
  PreMatchInfoCache = {.StatusKey = "game.matchmaking.searching", .CanCancelFromWaiting = true};
  Transition(GameSceneInfo, [this] { DispatchEvent(PreMatchInfo(PreMatchInfoCache)); });
}

void PresenceManager::LeaveMissingScene() {
  if (_currentSceneInfo.Scene != SceneLoader::kGameSceneName) return Transition(MainMenuSceneInfo);
  if (HasMatchInvitation()) {
    _invitations->Withdraw();
  } else {
    // Without the scene the match's commands are still queued, so it isn't known whether the search
    // goes on or a match has begun: both are ended.
    GetService<NetworkedConnection>()->SendCommand(CancelMatchmakingRequest{});
  }
  ExitToMainMenu({.inSendMatchQuitCommand = true});
}

void PresenceManager::ExitToMainMenu(Exit how) {
  CleanupScene(how.inSendMatchQuitCommand);
  LogInfo("[PRS] Exiting to main menu.");
  Transition(MainMenuSceneInfo, std::move(how.inOnPostSceneLoad));
}

void PresenceManager::CleanupScene(bool inSendMatchQuitCommand) {
  _invitations->StopWaiting();  // the server forgets it with the match, and would tell nobody
  GetService<CommandScheduler>()->DropMatch();
  CommandScheduler::ClearCommandSession();
  GetService<AudioManagerService>()->ResetToDefaultBanks();
  GetService<AppState>()->SetStateVariable(StateKeys::kLastTutorialRoutine, "");
  if (inSendMatchQuitCommand) Say(kLeave);
}

void PresenceManager::OnPlayerLogOut(const PlayerLogOut&) {
  // The next account has nothing to do with this one's match.
  CurrentMatch.clear();
  _lastWord = {};
}
