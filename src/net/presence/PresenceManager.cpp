/*
 * Takes the player from one scene to another, one transition at a time. A command from the server
 * goes through Stays, which decides whether it changes anything, then ExplainWhyLedBack, and then
 * Transition or RejoinSearch. Transition clears what belonged to the old place at once and starts
 * GoTo, a task that covers the screen, loads the payload and the scene, joins them, runs what is
 * to follow and uncovers. _currentSceneInfo names the destination as soon as Transition has begun,
 * not what is on show. A later Transition stops that task wherever it waits.
 */
#include "net/presence/PresenceManager.h"

#include "core/GameEventDispatcher.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/SceneContainer.h"
#include "core/scenes/SceneLoader.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/scene/Guard.h"
#include "engine/scene/Template.h"
#include "engine/ui/touch/Pointers.h"
#include "net/ClientMetricService.h"
#include "net/NetworkedConnection.h"
#include "net/playback/CommandScheduler.h"
#include "net/presence/OutOfOrder.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/session/LoadingScreenCommands.h"

const SceneInfo PresenceManager::BootstrapperSceneInfo{SceneLoader::kBootstrapper, ""};
const SceneInfo PresenceManager::MainMenuSceneInfo{SceneLoader::kMenuSceneName, ""};
const SceneInfo PresenceManager::GameSceneInfo{SceneLoader::kGameSceneName, ""};

namespace {
/// A card is picked up by a short pull; in the menu the same pull is a tap of a restless thumb.
constexpr float kDragThresholdInMatch = 10;
constexpr float kDragThreshold = 40;
/// Nobody is kept where he is because a loading screen doesn't come.
constexpr Seconds kLongestCovering = 1;

/// The answer to `MatchRejoinRequest`.
bool LeadsToMatch(ChangeSceneReason reason) {
  return reason == ChangeSceneReason::RejoinMatch ||
         reason == ChangeSceneReason::RejoinMatchReloadForSyncBatch ||
         reason == ChangeSceneReason::FailedToRejoin;
}

AnalyticsWrapper::EventData AnalyticsOf(const SceneInfo& scene) {
  AnalyticsWrapper::EventData data;
  for (auto& [name, value] : scene.ToAnalyticsData()) data.emplace_back(name, value);
  return data;
}
}  // namespace

void PresenceManager::Initialize() {
  Listen(&PresenceManager::OnChangeSceneCommand);
  Listen(&PresenceManager::OnSessionReset);
  Listen(&PresenceManager::OnSceneEnded);
  ListenForMatches();
  _invitations = GetService<MatchInvitations>();
}

void PresenceManager::OnChangeSceneCommand(const ChangeSceneCommand& command) {
  LogInfo("[PRS] OnChangeScene: {}", command.ToString());
  if (!FollowsServer) return;
  if (Stays(command)) {
    return LogInfo("[PRS] Ignoring ChangeSceneCommand: {}", command.ToString());
  }
  // Before the move, since Transition may clear _lastWord, from which the explanation is chosen.
  ExplainWhyLedBack(command.Reason);
  if (command.Reason == ChangeSceneReason::RejoinMatchmaking) return RejoinSearch();
  Transition(command.Scene);
}

bool PresenceManager::Stays(const ChangeSceneCommand& command) {
  // The player has gone elsewhere while a match was awaited, so the answer is swallowed, but only
  // once: Transition turns Match into MatchInVain, RejoinMatch ends here and leaves Nothing, and a
  // second RejoinMatch goes on to the switch.
  if (_awaited == Awaited::MatchInVain && LeadsToMatch(command.Reason)) {
    _awaited = Awaited::Nothing;
    return true;
  }
  // The first command to get here uses up what was awaited, whatever its reason, so only that one
  // counts as beginning the session.
  const bool beginsSession = std::exchange(_awaited, Awaited::Nothing) != Awaited::Nothing;
  // The scene of a payload that has done its work, and is gone, goes on as if without one.
  const bool hasPayload = IsTransitioning() || _placedPayload;
  // While payload X is loading or placed, a command for the same scene with X changes nothing, and
  // one without a payload does. Once X is gone, it is the other way round.
  const bool isThere = command.Scene.Scene == _currentSceneInfo.Scene &&
                       command.Scene.Payload == (hasPayload ? _currentSceneInfo.Payload : "");
  switch (command.Reason) {
    case ChangeSceneReason::DefaultToMenu:
      // Later in the session it is the answer: there is no match for him.
      return isThere || (beginsSession && GoesOnAsking());
    case ChangeSceneReason::RejoinMatch:
      return isThere;
    case ChangeSceneReason::RejoinMatchmaking:
      // If the player's last word was to cancel the search, he isn't taken back into it.
      return isThere || _lastWord.As<CancelMatchmakingRequest>();
    case ChangeSceneReason::RejoinInvitation:
      return isThere || _invitations->IsCalledOff();  // it comes next, and is cancelled
    // The other reasons are followed even when he is there already, so the scene is loaded anew.
    default:
      return false;
  }
}

void PresenceManager::ExplainWhyLedBack(ChangeSceneReason reason) {
  switch (reason) {
    case ChangeSceneReason::Unknown:
    case ChangeSceneReason::FailedToCreateMatch:
      LogError("[PRS] Returning to main menu because an unexpected server error occurred.");
      return ExplainInMenu("Something Went Wrong", "Please try again.");
    case ChangeSceneReason::FailedToRejoin:
      LogWarning(
          "[PRS] Returning to main menu because we failed to rejoin a match; this may not be an "
          "error (the match we were attempting to rejoin may have ended: {}",
          CurrentMatch);
      return ExplainInMenu("Too Late", "This match is over.");
    case ChangeSceneReason::ChangeSceneReasonDailyChallengeScenarioMismatch:
      return ExplainInMenu("Too Late", "Today it is another house's turn.");
    case ChangeSceneReason::DefaultToMenu:
      // The dereference below relies on this check: WaitsInVain may hold only while _lastWord is
      // an invitation.
      if (!WaitsInVain()) return;
      // He may not have seen the first pop-up.
      if (_invitations->WasDeclined(*_lastWord.As<MatchInvitationUserMessage>())) {
        return ExplainInMenu("", "Match request declined!");
      }
      return ExplainInMenu("Error", "Match invitation failed.");
    default:
      return;
  }
}

void PresenceManager::ExplainInMenu(std::string title, std::string whyLedBack) {
  // A newer reason takes the place of one that still waits for the menu.
  _explanation.Stop();
  _explanation = Run(WaitAndExplain(std::move(title), std::move(whyLedBack)));
}

Task PresenceManager::WaitAndExplain(std::string title, std::string whyLedBack) {
  auto* scenes = GetService<SceneLoader>();
  co_await NextFrame();  // he may not have set out yet
  co_await Until([this, scenes] {
    return !IsTransitioning() && scenes->CurrentScene() == SceneLoader::kMenuSceneName;
  });
  // As soon as it closes he has read it, and the news may follow.
  const auto end = [explanation = _explanation](PopUp&) mutable { explanation.Stop(); };
  // A new session may take him back to a match before he has read it.
  const Until closed = ShowPopup(*this, std::move(title),
                                 {.BodyText = std::move(whyLedBack),
                                  .ButtonTexts = {"OK"},
                                  .ColorScheme = PopupData::ColorSchemeOptions::Warning,
                                  .CloseAction = end,
                                  .IsCurrent = [presence = Ref(*this)] {
                                    // Looks at the destination, not at the loaded scene, so it
                                    // turns false as soon as a transition away from the menu
                                    // begins, while the menu still stands.
                                    return presence && presence->_currentSceneInfo.Scene ==
                                                           SceneLoader::kMenuSceneName;
                                  }});
  co_await closed;
}

void PresenceManager::Transition(const SceneInfo& inSceneInfo,
                                 std::function<void()> inPostSceneLoad) {
  auto* loader = GetService<SceneLoader>();
  if (IsTransitioning()) {
    LogWarning(
        "[PRS] Told to transition to new scene while previous transition was still active? "
        "CurrentScene: {} New scene: {}",
        loader->CurrentScene(), inSceneInfo.ToString());
    // The stopped GoTo doesn't get to hide its loading screen or to dispatch TransitionSceneEnded;
    // that is left to what comes below.
    _transition.Stop();
  }
  // The stopped task can't do this any more, so its unfinished load is given back here. A finished
  // one isn't touched, as TryPayload has already cleared the handle.
  GetService<AssetLoader>()->Release(std::exchange(_payloadLoad, nullptr));
  loader->StopLoading();

  // Whatever the server says from now on belongs to the new place, even when that is another match
  // or another telling of this one.
  GetService<CommandScheduler>()->DropMatch();
  GetService<NetworkedConnection>()->LastSyncId = -1;
  CommandScheduler::ClearCommandSession();
  _invitations->StopWaiting();
  if (_awaited == Awaited::Match) _awaited = Awaited::MatchInVain;
  // Any other destination ends the asking and drops a last word that asks for a match; the way
  // into the match scene keeps both.
  if (inSceneInfo.Scene != SceneLoader::kGameSceneName) {
    _asking.Stop();
    if (AsksForMatch()) _lastWord = {};
  }

  const SceneInfo target = inSceneInfo;  // a copy: the argument may be `_currentSceneInfo` itself
  const SceneInfo from = std::exchange(_currentSceneInfo, target);
  DispatchEvent(TransitionSceneEvent{.ToScene = target.Scene, .FromScene = from.Scene});
  if (target.Scene.empty()) {
    LogError("[PRS] SceneInfo has no scene name supplied!");
    // The transition that was stopped above may have left its loading screen up.
    DispatchEvent(HideLoadingScreenCommand{*this});
    return;
  }
  _transition = Run(GoTo(target, from.Scene, std::move(inPostSceneLoad)));
}

Task PresenceManager::GoTo(SceneInfo target, std::string from,
                           std::function<void()> postSceneLoad) {
  auto* metrics = GetService<ClientMetricService>();
  metrics->StartLoadTracking(ClientMetricService::LoadTypeScene, target.Scene, from);
  co_await EndOfFrame();
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "presence_manager_transition_begin",
                                          AnalyticsOf(target));
  const bool isMatch = target.Scene == SceneLoader::kGameSceneName;
  auto* audio = GetService<AudioManagerService>();
  audio->ResetToDefaultBanks();
  if (isMatch) audio->LoadBanks({AudioManagerService::MatchBank});

  co_await Cover();
  co_await GetService<NetworkedConnection>()->Settled();
  // The payload comes first, so that it is at hand when the scene stands and nothing is waited for
  // between the two.
  co_await LoadPayload(target);
  co_await LoadScene(target);
  PlacePayload(target.Payload);
  const Ref<ISceneController> controller = _sceneRoot->Find<ISceneController>();
  co_await Until([controller] { return !controller || controller->IsReady(); });

  auto& pointers = Pointers::Of(GetWorld());
  pointers.SetDragThreshold(isMatch ? kDragThresholdInMatch : kDragThreshold);
  // Buttons keep the long pull even in a match: there a move of 20 drags a card, but on a button
  // it is still a tap.
  pointers.SetDragThresholdOnButtons(kDragThreshold);
  co_await RunPostSceneLoad(std::move(postSceneLoad));
  DispatchEvent(HideLoadingScreenCommand{*this});
  LogInfo("[PRS] Transition complete: {}", target.ToString());
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "presence_manager_transition_end",
                                          AnalyticsOf(target));
  // Cleared before the event, so that listeners find no transition under way. If one of them sets
  // out again, it doesn't stop this task, which still has to end the load tracking.
  _transition = {};
  DispatchEvent(TransitionSceneEnded{target.Scene});
  metrics->EndLoadTracking(ClientMetricService::LoadTypeScene, target.Scene);
}

Task PresenceManager::Cover() {
  const bool isFirst = GetService<SceneLoader>()->CurrentScene().empty();
  // Shared with the callback, which may come after the patience below has run out and this task
  // has gone on.
  auto covered = std::make_shared<bool>(false);
  DispatchEvent(ShowLoadingScreenCommand{*this,
                                         isFirst ? LoadingStyle::Splash : LoadingStyle::Transition,
                                         [covered] { *covered = true; }});
  Pause patience(kLongestCovering);
  co_await Until([&] { return *covered || patience.Over(); });
}

// Without its payload a scene may lead nowhere, like the first match without its lessons.
Task PresenceManager::LoadPayload(SceneInfo target) {
  _payload = nullptr;
  auto* assets = GetService<AssetLoader>();
  while (!target.Payload.empty()) {
    co_await TryPayload(target.Payload);
    // Ends when the payload is there, or when no asset has its key, since trying again wouldn't
    // help; PlacePayload logs that. One that exists but failed to load is tried again until it
    // comes or the player leaves.
    if (_payload || !assets->DoesKeyExist(target.Payload)) co_return;
    assets->ReleaseAnyContaining(target.Payload);
    co_await TellThatSceneIsMissing(target.Scene);
  }
}

Task PresenceManager::TryPayload(std::string key) {
  // Says only that the load is over. How it went is read from _payload, which a failure leaves
  // null.
  auto ended = std::make_shared<bool>(false);
  _payloadLoad = GetService<AssetLoader>()->Load<TemplateFile>(
      {.RequestingContext = *this,
       .AssetKey = key,
       .OnLoadSuccessAction =
           [this, ended](const std::shared_ptr<const TemplateFile>& loaded) {
             _payload = loaded;
             *ended = true;
           },
       .OnLoadFailedAction =
           [key, ended] {
             LogError("[PRS] Failed to load payload {}", key);
             *ended = true;
           }});
  co_await Until([ended] { return *ended; });
  _payloadLoad = nullptr;
}

Task PresenceManager::LoadScene(SceneInfo target) {
  auto* loader = GetService<SceneLoader>();
  // Emptied, so that it tells after the load whether the scene has come; only the loader's
  // callback fills it.
  _sceneRoot = {};
  while (true) {
    loader->LoadScene(target.Scene, [this, target](Object& root, uint64_t loadsBefore) {
      // The payload was loaded before the scene, so it has to be named here to be kept.
      GetService<AssetLoader>()->UnloadAllExcept({target.Scene, target.Payload}, loadsBefore);
      _sceneRoot = root;
    });
    co_await Until([loader] { return !loader->IsLoading(); });
    if (_sceneRoot) co_return;
    // Released, so that the next try reads the file again.
    GetService<AssetLoader>()->ReleaseAnyContaining(SceneLoader::GetSceneAssetName(target.Scene));
    co_await TellThatSceneIsMissing(target.Scene);
  }
}

Task PresenceManager::TellThatSceneIsMissing(std::string scene) {
  auto popup = OutOfOrderPopup();
  // When the menu itself is missing, there is nowhere else to go, so the single Retry stays. Retry
  // has no work of its own: once the pop-up closes, the loop that called this tries again.
  if (scene != SceneLoader::kMenuSceneName) {
    popup->Data.ButtonTexts = {"Main Menu", "Retry"};
    popup->Data.ButtonActions = {[this](PopUp&) { LeaveMissingScene(); }, [](PopUp&) {}};
  }
  const Until closed = ShowPopup(*this, std::move(popup));
  co_await Pause(1, Pause::Clock::Real);  // before the next try, even when it can't be shown
  co_await closed;
}

void PresenceManager::PlacePayload(const std::string& key) {
  if (key.empty()) return;
  if (!_payload) {
    return LogError("[PRS] the scene begins without its payload {}", key);
  }
  const auto place = [](Object& payload) {
    payload.GetRect().SetScale(1);
    payload.GetRect().SetLocalPosition({});
  };
  // Moves the template out of _payload, so that it isn't held here any longer; Stays asks
  // _placedPayload whether the instance still exists.
  _placedPayload = Instantiate(Template<>(std::exchange(_payload, nullptr)), *_sceneRoot, place);
}

bool PresenceManager::IsComingHome() const {
  // A routine kept for after the load may lead on to another scene, so with one he doesn't count
  // as coming home.
  return IsTransitioning() && _currentSceneInfo.Scene == SceneLoader::kMenuSceneName &&
         !GetService<AppState>()->GetMemoryCacheVariable<PostSceneLoadRoutine>(
             StateKeys::PostSceneLoadRoutine, nullptr);
}

// A task of its own: whoever sets out for another scene in here ends the transition, which then
// doesn't come back to finish its work.
Task PresenceManager::RunPostSceneLoad(std::function<void()> postSceneLoad) {
  if (postSceneLoad) Guarded(this, "what follows a scene change", postSceneLoad);
  auto* state = GetService<AppState>();
  const auto routine =
      state->GetMemoryCacheVariable<PostSceneLoadRoutine>(StateKeys::PostSceneLoadRoutine, nullptr);
  if (routine) co_await routine();
  // Only after it has run, so that IsComingHome stays false until then; left there, it would run
  // again after the next transition.
  state->RemoveMemoryCacheVariable(StateKeys::PostSceneLoadRoutine);
}
