#pragma once

#include <vector>

#include "protocol/Command.h"
#include "protocol/collection/ProfessionalDbRecord.h"
#include "protocol/players/PlayerInfoAndStats.h"

struct OfferProfessionalsCommand : ICommand {
  std::vector<ProfessionalDbRecord> professionals;
};

/// The player's choice.
struct SelectProfessionalCommand : ICommand {
  int32_t selected_professional = 0;
};

/// Who plays against whom: the pros and the players, P0 first.
struct ShowSelectedProfessionalsCommand : ICommand {
  std::vector<ProfessionalDbRecord> selected_professionals;
  std::vector<PlayerInfoAndStats> PlayerStats;  ///< may be missing
  bool UseAnimatedPortraits = false;
};
