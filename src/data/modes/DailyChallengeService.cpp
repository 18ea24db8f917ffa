/*
 * Keeps the details of the day's challenge and notices when another day has begun. `OnDetails`
 * replaces everything at once, while the two reward handlers change only the reward entry in the
 * copy held here. Nearly all readers go through `Data`, which stands in with an empty object until
 * there are details.
 */
#include "data/modes/DailyChallengeService.h"

#include <charconv>

#include "core/DateTimeExtensions.h"
#include "data/game/GameModeDatabaseService.h"
#include "data/player/PlayerInfoService.h"
#include "data/rewards/DailyDripService.h"
#include "data/rewards/RewardService.h"
#include "engine/Log.h"
#include "engine/reflect/Json.h"

REGISTER_DATABASE_SERVICE(DailyChallengeService);

void DailyChallengeService::Initialize() {
  Listen(&DailyChallengeService::OnDetails);
  Listen(&DailyChallengeService::OnRewardEntry);
  Listen(&DailyChallengeService::OnRewardsClaimed);
}

void DailyChallengeService::Unload() {
  // This also makes `IsLoaded` false, so the next details count as a first load and not as a new
  // day.
  _details = {};
  DatabaseService::Unload();
}

void DailyChallengeService::OnDetails(const DailyChallengesDetailsRes& response) {
  if (!response.Data) return LogError("the daily challenge came without data");
  // Must be worked out before `_details` is overwritten. The first load is no new day, and neither
  // is a second reading with the same `NextReset`.
  const bool isNewDay = IsLoaded() && response.NextReset != _details.NextReset;
  _details = response;
  ExecuteLoad(DailyChallengeUpdated{});
  if (!isNewDay) return;
  // The day's house stands in the carousel, and there is another present.
  ReadAgain<GameModeDatabaseService, DailyDripService>(*this);
  // A missed day ends the streak, and today's Tavos are counted from nothing.
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
}

void DailyChallengeService::OnRewardEntry(const RewardEntryUpdated& event) {
  // Views are drawn from here again before the details are next read.
  if (event.RewardEntry.Id == Data().RewardEntry.Id && _details.Data)
    _details.Data->RewardEntry = event.RewardEntry;
}

void DailyChallengeService::OnRewardsClaimed(const RewardsClaimed& event) {
  // Views are told only if `Settle` reports that this entry was concerned.
  if (_details.Data && event.Settle(_details.Data->RewardEntry))
    ExecuteLoad(DailyChallengeUpdated{});
}

std::string DailyChallengeService::Contents() const {
  return ToJson(_details);
}

const DailyChallengePlayerData& DailyChallengeService::Data() const {
  static const DailyChallengePlayerData none;
  return _details.Data ? *_details.Data : none;
}

std::array<int32_t, 6> DailyChallengeService::CompletionsByAttempts() const {
  std::array<int32_t, 6> counts{};
  for (const auto& [key, count] : Data().CompletionsByAttempts) {
    std::string number = key;
    std::erase(number, 'N');
    LogInfo("{}", number);
    int attempts = 0;
    const char* last = number.data() + number.size();
    // The whole rest of the key must be a number: "N3" gives 3, "N3x" gives 0. An empty rest or a
    // number too big for an int leaves 0 as well, and such keys are skipped.
    if (std::from_chars(number.data(), last, attempts).ptr != last) attempts = 0;
    LogInfo("{}", attempts);
    if (attempts <= 0) continue;
    // One to five attempts have a place of their own, so 3 goes to index 2. Six and more share the
    // last: 2 wins in six attempts and 1 in seven make 3.
    if (attempts < std::ssize(counts)) {
      counts[size_t(attempts) - 1] = count;
    } else {
      counts.back() += count;
    }
  }
  return counts;
}

std::string DailyChallengeService::FormatTimeLeft(TimeSpan left) {
  // Zero and negative spans both give the empty text.
  return left > TimeSpan() ? DateTimeExtensions::TimespanToTimeRemainingString(left, false) : "";
}
