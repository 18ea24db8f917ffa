#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/collection/ProfessionalDbRecord.h"
#include "protocol/progression/Reward.h"

/// One step of a pro's way up.
struct ProfessionalLevel {
  uint32_t Id = 0;
  uint32_t ProId = 0;
  uint32_t Level = 0;
  uint32_t ClassLevelRequired = 0;  ///< the player's, in the pro's card class
  std::vector<Reward> Rewards;
  std::vector<RewardEntry> RewardEntries;  ///< where the player claims them
};

struct ProfessionalUnlocks {
  bool TapEmote = false;  ///< the pro answers when his portrait is tapped in a match
  bool FlavorText1 = false;
  bool FlavorText2 = false;
};

struct ProfessionalDb {
  std::optional<std::vector<ProfessionalDbRecord>> professionals;
};

struct GetProfessionalDatabaseRequest : ICommand {};
/// Lists hold the pros' ids, maps have them as keys.
struct GetProfessionalDatabaseResponse : IImmediateCommand {
  std::string Error;
  ::ProfessionalDb ProfessionalDb;
  std::vector<int32_t> Discovered;
  std::vector<int32_t> Purchased;
  std::map<int32_t, std::vector<ProfessionalLevel>> ProfessionalLevels;
  std::map<int32_t, ::ProfessionalUnlocks> ProfessionalUnlocks;
};
