#pragma once

#include <cstdint>
#include <vector>

#include "protocol/collection/CardKinds.h"
#include "protocol/progression/Reward.h"

struct CardLevelRewards {
  std::vector<Reward> FriendRewards;
  std::vector<Reward> PowerRewards;

  const std::vector<Reward>& GetRewards(CardType cardType) const;
};

/// One level that cards can reach: what it takes, and what it gives.
struct CardLevelData {
  uint32_t Id = 0;
  uint32_t Level = 0;
  uint32_t BytesRequired = 0;
  uint32_t JuiceRequired = 0;
  uint32_t ResearchPointsAwarded = 0;
  ::CardLevelRewards CardLevelRewards;
};
