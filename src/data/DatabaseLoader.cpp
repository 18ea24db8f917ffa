#include "data/DatabaseLoader.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/SceneLoader.h"
#include "data/DatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "net/RPCService.h"
#include "protocol/session/ChangeScene.h"
#include "protocol/session/ConnectionEvents.h"

BOOST_DESCRIBE_STRUCT(DatabaseInitializationRequest, (ICommand), (RequestBatch))
BOOST_DESCRIBE_STRUCT(DatabaseInitializationResponse, (IImmediateCommand), (ResponseBatch))
REGISTER_RECORD(DatabaseInitializationRequest);
REGISTER_RECORD(DatabaseInitializationResponse);

namespace {
/// The other services build on these when they read their own.
constexpr std::string_view databaseDependencyQueue[] = {
    "GetPlayerStatsResponse", "GetFeatureUnlocksResponse", "GetProfessionalDatabaseResponse",
    "GetClientCardsResponse", "PlayerCardListResponse",
};
}  // namespace

void DatabaseLoader::Initialize() {
  _databaseServices = ServiceLocator::I()->GetAll<IDatabaseService>(DataServices::All(), this);
  Listen(&DatabaseLoader::OnLogOut);
  Listen(&DatabaseLoader::OnResponse);
  Listen(&DatabaseLoader::OnTransition);
  Listen(&DatabaseLoader::OnConnection);
}

void DatabaseLoader::RequestDatabases() {
  if (_initializing) {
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
  GetService<RPCService>()->Request<DatabaseInitializationRequest, DatabaseInitializationResponse>(
      std::move(request),
      [this](const DatabaseInitializationResponse& answer) {
        // The server's "I can't" arrives as an answer with nothing in it.
        if (answer.ResponseBatch.empty()) GiveUp();
      },
      this, {},
      [this] {
        LogError("[DatabaseLoader] Database Init failed to send");
        GiveUp();
      },
      [this] { GiveUp(); });
}

void DatabaseLoader::GiveUp() {
  if (!_dispatching.Running()) _initializing = false;
}

void DatabaseLoader::OnResponse(const DatabaseInitializationResponse& response) {
  AnyCommand first[std::size(databaseDependencyQueue)];
  std::vector<AnyCommand> others;
  for (const std::string& text : response.ResponseBatch) {
    ServerOriginatingHeader header;
    const AnyCommand answer = CommandConverter::UnmarshalCommand(text, header);
    if (!answer) continue;
    const auto place = std::ranges::find(databaseDependencyQueue, answer.Name());
    if (place == std::end(databaseDependencyQueue)) {
      others.push_back(answer);
    } else {
      first[place - std::begin(databaseDependencyQueue)] = answer;
    }
  }
  for (const AnyCommand& answer : first) Dispatch(answer);
  // A late answer may come while an earlier one is being told: the newer data count.
  _dispatching.Stop();
  _initializing = true;
  _dispatching = Run(DispatchOneByOne(std::move(others)));
}

Task DatabaseLoader::DispatchOneByOne(std::vector<AnyCommand> answers) {
  for (const AnyCommand& answer : answers) {
    Dispatch(answer);
    co_await EndOfFrame();
  }
  _initializing = false;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "database_loader_end");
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
  _initializing = false;
  UnloadDatabases();
}

void DatabaseLoader::OnTransition(const TransitionSceneEvent& event) {
  if (event.ToScene == SceneLoader::kMenuSceneName) RequestDatabases();
}

void DatabaseLoader::OnConnection(const ConnectionStateChanged& event) {
  if (!event.IsConnected) GiveUp();
}
