#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "core/assets/AssetLoader.h"
#include "core/scenes/SceneLoader.h"
#include "protocol/lobby/GameModes.h"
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
/// It also takes him into matches and out of them, and keeps the one invitation to a friend match
/// that he has sent or got.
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

  /// In place of a transition that is under way. `inPostSceneLoad` runs once the scene and its
  /// payload stand.
  void Transition(const SceneInfo& inSceneInfo, std::function<void()> inPostSceneLoad = {});
  bool IsTransitioning() const { return _transition.Running(); }

  /// Whether the match scene is loaded before this is sent.
  static bool ShouldPreloadMatchScene(const AnyCommand& inCommand) {
    return inCommand.Has(PreloadMatchScene);
  }

  // Matches.

  /// `CurrentMatch` of a player who isn't in any.
  static constexpr const char* KLobbyString = "Lobby";

  /// Asks for a match until the server has heard it, with one of the requests marked
  /// `PreloadMatchScene`. Meanwhile the match scene loads; `PreMatchInfo` then tells it what the
  /// player waits for. False: there is no server to ask, as he is told, and he stays where he is.
  bool PlayGame(const AnyCommand& inRequest, bool inShowLoadingBanner = false);
  /// The player doesn't want to wait any longer.
  void RequestToQuitMatchmaking();

  struct Exit {
    /// The match goes on without him.
    bool inSendMatchQuitCommand = false;
    bool inShowLoadingBanner = false;
    /// Runs once the menu stands.
    std::function<void()> inOnPostSceneLoad = {};
  };
  /// `ExitToMainMenu({.inSendMatchQuitCommand = true});`
  void ExitToMainMenu(Exit how);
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
  /// So long before the end the player hears that it runs out.
  static constexpr Seconds KInviteEndWarning = 10;

  /// Null, or the one that the player has sent or got. Only one is open at a time.
  const MatchInvitationUserMessage* MatchInvitation() const {
    return _matchInvitation ? &*_matchInvitation : nullptr;
  }
  bool HasMatchInvitation() const { return _matchInvitation.has_value(); }
  /// Whether the player has sent it himself.
  bool IsSender(const ::MatchInvitation& invitation) const {
    return invitation.SenderPlayerId == LocalPlayerId();
  }

  void SendMatchInvitation(const PlayerInfoAndStats& invited, MatchPreferences preferences);
  // These do nothing for any other invitation than the open one.
  void AcceptMatchInvitation(const MatchInvitationUserMessage& message);
  void RejectMatchInvitation(const MatchInvitationUserMessage& message);
  void CancelMatchInvitation(const MatchInvitationUserMessage& message);

  /// When it runs out, the invitation is cancelled or rejected, and `onComplete` called, maybe when
  /// the caller is gone. 0 seconds until the warning: there is none.
  void StartMatchInvitationTimeout(Seconds duration, Seconds secondsUntilWarning,
                                   std::function<void()> onComplete = {});
  void StopMatchInvitationTimeout() { _matchRequestTimeout.Stop(); }
  /// Forgets the invitation without a word to the other player.
  void CleanUpInvitation();

 private:
  void OnChangeSceneCommand(const ChangeSceneCommand& command);

  void OnSessionReset(const SessionResetToScene& event) { Transition({event.Scene, ""}); }
  void OnSceneEnded(const SceneLoader::OnSceneEnded&) { ActiveGameType = GameType::Unknown; }
  Task GoTo(SceneInfo target, std::string from, std::function<void()> postSceneLoad);
  Task WaitForServer();
  Task LoadPayload(std::string key);
  /// Until the scene stands: the player is asked to try again.
  Task LoadScene(SceneInfo target);
  Task TellThatSceneIsMissing(std::string scene);
  void PlacePayload(const std::string& key);
  Task RunPostSceneLoad(std::function<void()> postSceneLoad);

  // In MatchEntry.cpp.
  void ListenForMatches();
  Task AskForMatch(AnyCommand request, bool showLoadingBanner);
  void OnSessionStartResponse(const SessionStartResponse& response);
  void RejoinMatch(bool spectating);
  void OnMatchJoinResponse(const MatchJoinResponse& response);
  void OnMatchIdCommand(const MatchIdCommand& command);
  void OnGameModeSelected(const GameModeSelectedCommand& command);
  void OnRequestFailed(const RequestFailedCommand& failed);
  /// In the match's scene, for a match that hasn't begun.
  bool IsWaitingForMatch() const;
  void OnGameOverCommand(const GameOverCommandV2& command);
  void HandleCancelMatchmakingResponse(const CancelMatchmakingResponse& response);
  /// To the main menu, without leaving a match or a search behind that nobody would attend to.
  void LeaveMissingScene();
  void OnPlayerLogOut(const PlayerLogOut& event);

  // In MatchInvitations.cpp.
  void ListenForInvitations();
  void OnMatchInvitationUserMessage(const MatchInvitationUserMessage& message);
  void OnRestoreInvitationCommand(const RestoreInvitationCommand& command);
  bool IsOpen(const MatchInvitationUserMessage& message) const;
  /// The player's last word on it.
  void AnswerInvitation(const MatchInvitationUserMessage& message, InvitationState answer);
  /// As the one who sent it, or the one who got it. False: he is neither.
  bool WithdrawFromInvitation();
  void TellThatInvitationFailed();
  Task InvitationTimeout(Seconds duration, Seconds secondsUntilWarning,
                         std::function<void()> onComplete);
  /// 0 before the server has told.
  int32_t LocalPlayerId() const;
  /// If the player has to bring one.
  bool HasDeckFor(GameMode mode) const;

  SceneInfo _currentSceneInfo = BootstrapperSceneInfo;
  TaskHandle _transition;
  AssetLoader::LoadOperationHandle _payloadLoad;
  std::shared_ptr<const TemplateFile> _payload;
  Ref<Object> _sceneRoot;  // of the scene that the transition leads to, once it stands

  TaskHandle _playRoutine;      // until the server has heard the request
  std::string_view _askedWith;  // the name of that request
  /// He has left the match; the server may not know yet.
  bool _hasQuitMatch = false;

  std::optional<MatchInvitationUserMessage> _matchInvitation;
  TaskHandle _matchRequestTimeout;
};
