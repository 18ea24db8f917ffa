#pragma once

#include <optional>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/progression/Reward.h"

/// What the player gets for reaching a rank.
struct ClientRewardData {
  std::vector<Reward> Rewards;
};

/// A rank of the ranked matches.
struct ClientRank {
  uint32_t Rating = 0;  ///< with which it begins
  uint32_t BadgeIndex = 0;
  ClientRewardData RewardData;
};

/// From one rank to the next.
struct RankStep {
  /// Of the rank above which there is none.
  static constexpr int32_t kTopShard = 99;

  int32_t Rank = 0;
  int32_t ShardIndex = 0;
  int32_t ThresholdUpper = 0;  ///< the first rating that is above it
  int32_t ThresholdLower = 0;

  RankStep() = default;
  RankStep(int32_t rank, int32_t shardIndex, int32_t lower, int32_t upper)
      : Rank(rank), ShardIndex(shardIndex), ThresholdUpper(upper), ThresholdLower(lower) {}
  bool operator==(const RankStep&) const = default;
};

struct GetClientRanksRequest : ICommand {};
struct GetClientRanksResponse : IImmediateCommand {
  std::string Error;
  std::optional<std::vector<ClientRank>> Ranks;
};
