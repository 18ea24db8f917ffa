#include "data/CardCommands.h"
#include "data/ProfessionalCommands.h"
#include "server/Service.h"

namespace server {
namespace {
/// Between a reward's id and that of the entry where it is claimed.
constexpr uint32_t kToEntry = 10000;

/// A class that has risen brings its pro's next rewards within reach.
GetProfessionalDatabaseResponse GetPros(Player& player, const GetProfessionalDatabaseRequest&) {
  auto pros = player.Get<GetProfessionalDatabaseResponse>();
  const auto cards = player.Get<GetClientCardsResponse>();
  bool anyNew = false;
  for (const ProfessionalDbRecord& pro : *pros.ProfessionalDb.professionals) {
    const auto reached = cards.CardClassLevels.find(pro.CardClass);
    if (reached == cards.CardClassLevels.end()) continue;
    for (ProfessionalLevel& level : pros.ProfessionalLevels[pro.id]) {
      if (level.ClassLevelRequired > reached->second) continue;
      for (size_t i = 0; i < level.RewardEntries.size() && i < level.Rewards.size(); ++i) {
        RewardEntry& entry = level.RewardEntries[i];
        if (entry.Granted()) continue;
        entry = {.Id = level.Rewards[i].Id + kToEntry, .RewardId = level.Rewards[i].Id};
        anyNew = true;
      }
    }
  }
  if (anyNew) player.Set(pros);
  return pros;
}

const Service pros{DataFile{"pros.json", "GetProfessionalDatabaseResponse"}, GetPros};
}  // namespace
}  // namespace server
