#include "data/DatabaseService.h"

#include <map>

#include "engine/Log.h"
#include "net/NetworkedConnection.h"

void DatabaseService::Request() {
  auto* connection = GetService<NetworkedConnection>();
  for (const AnyCommand& command : GetStartupCommands()) connection->SendCommand(command);
}

void DatabaseService::Request(std::function<void()> onResponse) {
  Load().Then([onResponse = std::move(onResponse)](const Future<bool>& loaded) {
    if (loaded.Succeeded() && onResponse) onResponse();
  });
}

Future<bool> DatabaseService::Load() {
  Request();
  return _tcs.GetFuture();
}

void DatabaseService::ExecuteLoad() {
  if (IsLoaded()) _tcs.Complete(true);
  changed.Raise();
}

Task DatabaseSeviceMethods::CallWhenLoaded(Component&, const IDatabaseService& service,
                                           std::function<void()> callback) {
  co_await Until([&service] { return service.IsLoaded(); });
  callback();
}

namespace {
// The order of the start-up batch. A new data service has to be added here.
constexpr std::string_view kOrder[] = {
    "ArcadeService",
    "CardDatabaseService",
    "CentralCircuitService",
    "CosmeticDatabaseService",
    "CurrencyExchangeService",
    "CurrencyService",
    "CutsceneService",
    "DailyChallengeService",
    "DailyDripService",
    "DeckDatabaseService",
    "EmoteService",
    "EventMissionService",
    "FeatureService",
    "FtueService",
    "GameModeDatabaseService",
    "GameTipsService",
    "JourneyService",
    "LeaderboardService",
    "MilestoneService",
    "MissionsService",
    "NewsFeedService",
    "PlayerContactsService",
    "PlayerInfoService",
    "PlayerProfileCustomizationService",
    "ProfessionalDatabaseService",
    "PvpChallengeService",
    "RankService",
    "RewardService",
    "TutorialService",
    "ShopDatabaseService",
};

std::map<size_t, const ServiceType*>& Registered() {
  static auto& services = *new std::map<size_t, const ServiceType*>;
  return services;
}

size_t PlaceOf(std::string_view name) {
  const auto found = std::ranges::find(kOrder, name);
  if (found == std::end(kOrder)) {
    throw std::logic_error(fmt::format("{} has no place among the data services", name));
  }
  return size_t(found - std::begin(kOrder));
}
}  // namespace

bool DataServices::Add(std::string_view name, const ServiceType& type) {
  Registered()[PlaceOf(name)] = &type;
  return true;
}

std::vector<const ServiceType*> DataServices::All() {
  std::vector<const ServiceType*> all;
  for (const auto& [place, type] : Registered()) all.push_back(type);
  return all;
}
