#include "data/DatabaseLoader.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/SceneLoader.h"
#include "data/DatabaseService.h"
#include "data/modes/CentralCircuitService.h"
#include "data/modes/PvpChallengeService.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Log.h"
#include "net/Ask.h"
#include "net/NetworkedConnection.h"
#include "protocol/players/ProfileCommands.h"
#include "protocol/session/ChangeScene.h"
#include "protocol/session/ConnectionEvents.h"

namespace {
/// The other services build on these when they read their own.
constexpr std::string_view databaseDependencyQueue[] = {
    "GetPlayerStatsResponse", "GetFeatureUnlocksResponse", "GetProfessionalDatabaseResponse",
    "GetClientCardsResponse", "PlayerCardListResponse",
};
constexpr Seconds kFirstRetry = 4;
constexpr Seconds kLongestRetry = 600;

/// A developer can become another player from one session to the next.
bool IsAnotherPlayer(const AnyCommand& stats, const PlayerInfoAndStats& known) {
  const auto* answer = stats.As<GetPlayerStatsResponse>();
  return answer && answer->PlayerInfoAndStats && known.PlayerId != 0 &&
         answer->PlayerInfoAndStats->PlayerId != known.PlayerId;
}
}  // namespace

void DatabaseLoader::Initialize() {
  _databaseServices = ServiceLocator::I()->GetAll<IDatabaseService>(DataServices::All(), this);
  Listen(&DatabaseLoader::OnLogOut);
  Listen(&DatabaseLoader::OnResponse);
  Listen(&DatabaseLoader::OnTransition);
  Listen(&DatabaseLoader::OnConnection);
}

void DatabaseLoader::RequestDatabases() {
  if (IsTelling() || IsAsking(*this, typeid(DatabaseInitializationRequest))) {
    return LogInfo("[DatabaseLoader] Ignoring RequestDatabaseLoad due to in-progress load");
  }
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "database_loader_begin");
  _initializing = true;
  DatabaseInitializationRequest request;
  for (IDatabaseService* service : _databaseServices) {
    for (const AnyCommand& command : service->GetStartupCommands()) {
      request.RequestBatch.push_back({std::string(command.Name()), command});
    }
  }
  Ask<DatabaseInitializationResponse>(
      *this, request,
      {.IsRefusal = [](const auto& answer) { return answer.ResponseBatch.empty(); },
       .OnFailure = [this](const auto& reply) { OnFailure(reply.How); }});
}

void DatabaseLoader::OnFailure(Ending how) {
  // Without its data the menu would be empty or out of date. The next session asks again.
  if (how == Ending::CutOff) return;
  if (how == Ending::NotSent) return LogError("[DatabaseLoader] Database Init failed to send");
  GetService<NetworkedConnection>()->GiveUp("The start-up data didn't come");
}

void DatabaseLoader::OnResponse(const DatabaseInitializationResponse& response) {
  if (response.ResponseBatch.empty()) return;
  std::map<std::string, int> told;
  AnyCommand first[std::size(databaseDependencyQueue)];
  std::vector<AnyCommand> others;
  for (const std::string& text : response.ResponseBatch) {
    ServerOriginatingHeader header;
    const AnyCommand answer = CommandConverter::UnmarshalCommand(text, header);
    if (!answer) continue;
    ++told[std::string(answer.Name())];
    const auto place = std::ranges::find(databaseDependencyQueue, answer.Name());
    if (place == std::end(databaseDependencyQueue)) {
      others.push_back(answer);
    } else {
      first[place - std::begin(databaseDependencyQueue)] = answer;
    }
  }
  if (IsAnotherPlayer(first[0], GetService<PlayerInfoService>()->LocalPlayerInfo())) {
    UnloadDatabases();
  }
  for (const AnyCommand& answer : first) Dispatch(answer);
  _dispatching = Run(DispatchOneByOne(std::move(others), std::move(told)));
}

// Many views draw anew at each answer, which would make one long frame. The loading screen isn't
// longer for it: `Client::Run` hurries behind it.
Task DatabaseLoader::DispatchOneByOne(std::vector<AnyCommand> answers,
                                      std::map<std::string, int> told) {
  for (const AnyCommand& answer : answers) {
    Dispatch(answer);
    co_await EndOfFrame();
  }
  _initializing = false;
  _haveCome = _areOfThisSession = true;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "database_loader_end");
  // What has no answer among these would stay as it was.
  const auto isUntold = [&told](const AnyCommand& question) {
    return --told[CommandConverter::AnswerTo(question.Name())] < 0;
  };
  for (IDatabaseService* service : _databaseServices) {
    if (service->IsLoaded() && std::ranges::any_of(service->GetStartupCommands(), isUntold))
      service->Request({});
  }
  _asking.Stop();
  _asking = Run(AskForWhatIsMissing());
}

Task DatabaseLoader::AskForWhatIsMissing() {
  const auto isMissing = [](IDatabaseService* service) {
    return !service->IsLoaded() && !service->GetStartupCommands().empty();
  };
  for (Seconds pause = kFirstRetry;; pause = std::min(2 * pause, kLongestRetry)) {
    co_await Until([this] { return GetService<NetworkedConnection>()->IsConnected(); });
    if (std::ranges::none_of(_databaseServices, isMissing)) co_return;
    for (IDatabaseService* service : _databaseServices) {
      if (isMissing(service)) service->Request({});
    }
    co_await Pause(pause, Pause::Clock::Real);
  }
}

void DatabaseLoader::Dispatch(const AnyCommand& answer) {
  if (answer) answer.Dispatch(*GetService<GameEventDispatcher>());
}

void DatabaseLoader::UnloadDatabases() {
  for (IDatabaseService* service : _databaseServices) service->Unload();
}

void DatabaseLoader::OnLogOut(const PlayerLogOut&) {
  // What is left was for the player who has gone.
  _dispatching.Stop();
  _asking.Stop();
  _initializing = _haveCome = false;
  UnloadDatabases();
}

void DatabaseLoader::OnConnection(const ConnectionStateChanged& event) {
  if (event.IsConnected) return ReadWhatMatchChanges();
  _areOfThisSession = false;
  if (!IsTelling()) return;
  // They are out of date: whatever came after them has been told or lost.
  _dispatching.Stop();
  _initializing = true;
}

// The server says once how far the player has got in a run or a tournament, and a match's results
// lead on to its screen. A session that comes back to a match seldom reads more.
void DatabaseLoader::ReadWhatMatchChanges() {
  if (GetService<SceneLoader>()->CurrentScene() == SceneLoader::kGameSceneName)
    ReadAgain<CentralCircuitService, PvpChallengeService>(*this);
}

void DatabaseLoader::OnTransition(const TransitionSceneEvent& event) {
  if (event.ToScene != SceneLoader::kMenuSceneName) return;
  const bool isReady = GetService<NetworkedConnection>()->State() == LineState::Ready;
  // They have come this very moment, and the session that waited for them doesn't ask twice.
  if (!isReady && _areOfThisSession) return;
  // A session that is still to come asks by itself for what is due.
  _initializing = true;
  if (isReady) RequestDatabases();
}
