#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/assets/AssetLoader.h"
#include "core/scenes/SceneLoader.h"
#include "net/presence/MatchInvitations.h"
#include "protocol/lobby/PreMatchInfo.h"
#include "protocol/session/ChangeScene.h"

class TemplateFile;
struct CancelMatchmakingResponse;
struct GameModeSelectedCommand;
struct GameOverCommandV2;
struct MatchIdCommand;
struct MatchJoinResponse;
struct PlayerLogOut;
struct RequestFailedCommand;
struct SessionStartResponse;

/// Takes the player from scene to scene: where the server says that he is, and where he goes by
/// himself. On the way there is a loading screen wherever he has to wait, and the match's commands
/// are held back, so that none of them is missed.
///
/// It also takes him into matches and out of them. Each way leads through `Transition`, which lets
/// go of what belongs to the place that he leaves: the match's queue, a request that waits to be
/// sent, an invitation that he has sent or accepted.
///
///     GetService<PresenceManager>()->Transition(PresenceManager::MainMenuSceneInfo);
///     GetService<PresenceManager>()->PlayGame(MatchPlayRankedRequest{});
class PresenceManager : public Component, public IContainerService {
 public:
  static const SceneInfo BootstrapperSceneInfo;
  static const SceneInfo MainMenuSceneInfo;
  static const SceneInfo GameSceneInfo;

  /// What `StateKeys::PostSceneLoadRoutine` holds: it runs when the next scene stands, before that
  /// is seen. Its component has to outlive the scene that leaves it behind.
  using PostSceneLoadRoutine = std::function<Task()>;

  void Initialize() override;

  /// Off: the server doesn't lead the player anywhere, as in a tool that stands alone.
  bool FollowsServer = true;

  /// Replaces a transition that is under way. `inPostSceneLoad` runs once the scene and its
  /// payload stand.
  void Transition(const SceneInfo& inSceneInfo, std::function<void()> inPostSceneLoad = {});
  bool IsTransitioning() const { return _transition.Running(); }
  /// The menu is coming, and no page or screen opens in it before it is seen.
  bool IsComingHome() const;

  /// Whether the match scene is loaded before this is sent.
  static bool ShouldPreloadMatchScene(const AnyCommand& inCommand) {
    return inCommand.Has(PreloadMatchScene);
  }

  // Matches.

  /// `CurrentMatch` of a player who isn't in any.
  static constexpr const char* KLobbyString = "Lobby";

  /// Asks for a match until the server has heard it, with one of the requests marked
  /// `PreloadMatchScene`. Meanwhile the match scene loads; `PreMatchInfo` then tells it what the
  /// player waits for. False: there is no server to ask; he is told so, and stays where he is.
  bool PlayGame(const AnyCommand& inRequest);
  /// The player doesn't want to wait any longer.
  void RequestToQuitMatchmaking();
  /// He wants another match, and the server doesn't know yet: whatever it says is about the one
  /// before.
  bool IsSettingOut() const { return _asking.Running() && !AsksForMatch(); }
  /// Neither before it nor at its results.
  bool IsInMatch() const;

  struct Exit {
    /// The match goes on without him.
    bool inSendMatchQuitCommand = false;
    /// Runs once the menu stands.
    std::function<void()> inOnPostSceneLoad = {};
  };
  /// `ExitToMainMenu({.inSendMatchQuitCommand = true});`
  void ExitToMainMenu(Exit how);
  /// A pop-up for a player who went ahead to a match that doesn't exist, once he is back.
  void ExplainInMenu(std::string title, std::string whyLedBack);
  /// He hasn't closed it yet.
  bool HasToExplain() const { return _explanation.Running(); }
  /// Leaves the match without leaving its scene.
  void CleanupScene(bool inSendMatchQuitCommand);

  /// What the waiting screen shows for a request; `PreMatchInfoCache` keeps it.
  PreMatchInfo GetPreMatchInfoForCommand(const AnyCommand& inRequest);
  PreMatchInfo PreMatchInfoCache;

  /// The id that the server gave to the match; empty before the first session.
  std::string CurrentMatch;
  // What is played in it.
  GameType ActiveGameType = GameType::Unknown;
  GameMode ActiveGameMode = GameMode::None;

  // Invitations to friend matches.

  static constexpr Seconds KInviteSendDuration = 65;
  static constexpr Seconds KInviteReceiveDuration = 60;
  /// How long before the end the player hears that it runs out.
  static constexpr Seconds KInviteEndWarning = 10;

  // `MatchInvitations` has more of these.
  const MatchInvitationUserMessage* MatchInvitation() const { return _invitations->Current(); }
  bool HasMatchInvitation() const { return _invitations->Current(); }
  bool IsSender(const ::MatchInvitation& invitation) const {
    return _invitations->IsSender(invitation);
  }
  void SendMatchInvitation(const PlayerInfoAndStats& invited, MatchPreferences preferences) {
    _invitations->Send(invited, preferences);
  }
  Seconds TimeLeftFor(const ::MatchInvitation& invitation) const {
    return _invitations->TimeLeftFor(invitation);
  }
  void AcceptMatchInvitation(const MatchInvitationUserMessage& message) {
    _invitations->Accept(message);
  }
  void RejectMatchInvitation(const MatchInvitationUserMessage& message) {
    _invitations->Reject(message);
  }
  void CancelMatchInvitation(const MatchInvitationUserMessage& message) {
    _invitations->Cancel(message);
  }
  void StartMatchInvitationTimeout(Seconds duration, Seconds secondsUntilWarning,
                                   std::function<void()> onComplete = {}) {
    _invitations->StartTimeout(duration, secondsUntilWarning, std::move(onComplete));
  }
  void StopMatchInvitationTimeout() { _invitations->StopTimeout(); }
  void CleanUpInvitation() { _invitations->Forget(); }
  /// He wants a match, and waits until it begins.
  bool AsksForMatch() const { return _lastWord.Has(PreloadMatchScene); }

 private:
  void OnChangeSceneCommand(const ChangeSceneCommand& command);
  /// He is there already, or wants something else, of which the server hears next.
  bool Stays(const ChangeSceneCommand& command);
  void ExplainWhyLedBack(ChangeSceneReason reason);

  void OnSessionReset(const SessionResetToScene& event) {
    if (FollowsServer) Transition({event.Scene, ""});
  }
  Task WaitAndExplain(std::string title, std::string whyLedBack);
  void OnSceneEnded(const SceneLoader::OnSceneEnded&) { ActiveGameType = GameType::Unknown; }
  Task GoTo(SceneInfo target, std::string from, std::function<void()> postSceneLoad);
  /// Until a loading screen hides the place that the player leaves.
  Task Cover();
  // Until they are there: the player is asked to try again.
  Task LoadPayload(SceneInfo target);
  Task TryPayload(std::string key);
  Task LoadScene(SceneInfo target);
  Task TellThatSceneIsMissing(std::string scene);
  void PlacePayload(const std::string& key);
  Task RunPostSceneLoad(std::function<void()> postSceneLoad);

  // In MatchEntry.cpp.
  void ListenForMatches();
  Task AskForMatch(AnyCommand request);
  void OnSessionStartResponse(const SessionStartResponse& response);
  void RejoinMatch(bool spectating);
  void OnMatchJoinResponse(const MatchJoinResponse& response);
  void OnMatchIdCommand(const MatchIdCommand& command);
  void OnGameModeSelected(const GameModeSelectedCommand& command);
  void OnRequestFailed(const RequestFailedCommand& failed);
  /// In the match's scene, for a match that hasn't begun.
  bool IsWaitingForMatch() const;
  void Say(AnyCommand word);
  Task Send(AnyCommand request);
  /// In a session that knows nothing of the match that he waits for. False: he waits for none.
  bool GoesOnAsking();
  /// He has challenged a friend who doesn't want to.
  bool WaitsInVain() const;
  /// The server has gone on searching.
  void RejoinSearch();
  Task LeaveUnlessMatchBegins();
  void OnGameOverCommand(const GameOverCommandV2& command);
  void HandleCancelMatchmakingResponse(const CancelMatchmakingResponse& response);
  /// To the main menu, without leaving a match or a search behind that nobody would attend to.
  void LeaveMissingScene();
  void OnPlayerLogOut(const PlayerLogOut& event);

  SceneInfo _currentSceneInfo = BootstrapperSceneInfo;
  TaskHandle _transition;
  AssetLoader::LoadOperationHandle _payloadLoad;
  std::shared_ptr<const TemplateFile> _payload;
  Ref<Object> _placedPayload;
  Ref<Object> _sceneRoot;  // of the scene that the transition leads to, once it stands

  /// What the player last said about matches, until it has come true. A new session may not know:
  ///
  ///                                 has a match for him          has none
  ///     nothing                     he goes back there           he goes where it says
  ///     a request for a match       the same; from the match     he stays, and asks again
  ///                                 before he asks again
  ///     CancelMatchmakingRequest    the same: it began unheard   he says it again
  ///     MatchQuitCommand            he says it again             it has come true
  AnyCommand _lastWord;
  TaskHandle _asking;  // until the server has heard which match he wants
  /// After a new session the server says where the player is, or takes him back to his match, for
  /// which it is too late once he has gone elsewhere.
  enum class Awaited { Nothing, Place, Match, MatchInVain } _awaited = Awaited::Nothing;
  TaskHandle _explanation;

  Ref<MatchInvitations> _invitations;
};
