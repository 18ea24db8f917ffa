#include <boost/json/serialize.hpp>

#include "protocol/collection/CardKinds.h"
#include "protocol/collection/ProfessionalCommands.h"
#include "server/Service.h"

namespace server {
namespace {
/// Between a reward's id and that of the entry where it is claimed.
constexpr uint32_t kToEntry = 10000;

/// Reading all cards would take longer than the rest of the answer.
std::map<CardClass, uint32_t> ClassLevels(const Player& player) {
  std::map<CardClass, uint32_t> levels;
  const boost::json::value* cards = player.Find("GetClientCardsResponse");
  const boost::json::value* found =
      cards ? cards->as_object().if_contains("CardClassLevels") : nullptr;
  if (found) FromJson(boost::json::serialize(*found), levels);
  return levels;
}

/// A class that has risen brings its pro's next rewards within reach.
GetProfessionalDatabaseResponse GetPros(Player& player, const GetProfessionalDatabaseRequest&) {
  auto pros = player.Get<GetProfessionalDatabaseResponse>();
  const std::map<CardClass, uint32_t> levels = ClassLevels(player);
  bool anyNew = false;
  for (const ProfessionalDbRecord& pro : *pros.ProfessionalDb.professionals) {
    const auto reached = levels.find(pro.CardClass);
    if (reached == levels.end()) continue;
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
