#include "data/DatabaseService.h"

#include <map>

#include "data/currency/CurrencyService.h"
#include "engine/Log.h"
#include "net/NetworkedConnection.h"
#include "net/RPCService.h"
#include "protocol/CommandConverter.h"

namespace {
/// From the end of a thing until the server has something new in its place.
constexpr TimeSpan kServerNeeds{TimeSpan::kTicksPerSecond};
constexpr TimeSpan kFirstPause{30 * TimeSpan::kTicksPerSecond};
constexpr TimeSpan kLongestPause = TimeSpan::FromHours(1);
/// Until it asks again for what has no answer.
constexpr Seconds kShortestWait = 10, kLongestWait = 600;
}  // namespace

void DatabaseService::Request() {
  for (const AnyCommand& question : GetStartupCommands()) Read(question);
}

void DatabaseService::Read(const AnyCommand& question) {
  const auto miss = [this, question] { ReadLater(question); };
  const auto hear = [this, miss](const void* answer) {
    if (!answer) return miss();
    _untilReadAgain = 0;
  };
  const TypeInfo* answerType = FindRecord(CommandConverter::AnswerTo(question.Name()));
  if (!answerType) throw std::logic_error(fmt::format("nothing answers {}", question.Name()));
  GetService<RPCService>()->Request(
      question, *answerType->cppType, hear, *this,
      [this, question](const void* answer) { return IsAnswered(question, answer); }, miss, miss);
}

void DatabaseService::ReadLater(const AnyCommand& question) {
  _missed[std::string(question.Name()) + question.ToJson()] = question;
  if (!_readingMissed.Running()) _readingMissed = Run(ReadMissed());
}

Task DatabaseService::ReadMissed() {
  const auto* connection = GetService<NetworkedConnection>();
  while (!_missed.empty()) {
    // It may have trouble. The next session tells at once what got lost with the line.
    if (connection->IsConnected()) {
      _untilReadAgain = std::clamp(2 * _untilReadAgain, kShortestWait, kLongestWait);
      co_await Pause(_untilReadAgain);
    }
    co_await Until([connection] { return connection->IsConnected(); });
    for (const auto& [text, question] : std::exchange(_missed, {})) Read(question);
  }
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

void DatabaseService::Unload() {
  _tcs = {};
  _toldContents.clear();
  _expiring.Stop();
  _missed.clear();
  _readingMissed.Stop();
  _untilReadAgain = 0;
}

void DatabaseService::ExecuteLoad() {
  if (IsLoaded()) _tcs.Complete(true);
  WatchExpiration();
  const std::string contents = Contents();
  const bool isNews = std::exchange(_toldContents, contents) != contents;
  if (isNews || contents.empty()) changed.Raise();
}

void DatabaseService::WatchExpiration() {
  const DateTime now = DateTime::UtcNow(), first = GetExpiration();
  _toldAt = now;
  // What has already ended when it comes, as on a device whose clock is ahead, neither hurries the
  // questions nor keeps them from what ends next.
  if (_expiring.Running() && first <= now) {
    _readAt = std::min(_readAt, DateTime::FirstAfter(now, Ends()) + kServerNeeds);
    return;
  }
  _expiring.Stop();
  _readAt = first + kServerNeeds;
  if (first != DateTime::Max()) _expiring = Run(ReadWhenExpired());
}

/// By the device's clock: a game that was put aside for the night has slept through its frames. A
/// clock that is put back was ahead, and what the server told until then is of another day.
Task DatabaseService::ReadWhenExpired() {
  for (TimeSpan pause = kFirstPause;; pause = std::min(pause + pause, kLongestPause)) {
    // Without a session there would be an alert; the next one reads everything.
    co_await Until([this] {
      const DateTime now = DateTime::UtcNow();
      return (now >= _readAt || now < _toldAt) && GetService<NetworkedConnection>()->IsConnected();
    });
    LogInfo("Refresh timer expired, refreshing {}", WhatExpires());
    _toldAt = DateTime::UtcNow();
    _readAt = _toldAt + pause;
    Request();
    // What he had earned of it by then may have been given to him.
    GetService<CurrencyService>()->Request();
  }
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
    throw std::logic_error(fmt::format(
        "{} has no place among the data services: add it to kOrder in data/DatabaseService.cpp",
        name));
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
