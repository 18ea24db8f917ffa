#pragma once

#include <cstdint>

/// What it takes to reach a milestone of the account's level.
struct MilestoneQuotas {
  uint32_t ResearchPoints = 0;

  bool Empty() const { return ResearchPoints == 0; }
};
