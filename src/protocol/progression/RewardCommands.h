#pragma once

#include <vector>

#include "protocol/Command.h"
#include "protocol/progression/Reward.h"

/// All rewards that the game has.
struct GetRewardsRequest : ICommand {};
struct GetRewardsResponse : IImmediateCommand {
  std::vector<Reward> Rewards;
};

/// One of the player's entries, as it is now.
struct GetRewardEntryRequest : ICommand {
  uint32_t RewardEntryId = 0;
};
struct GetRewardEntryResponse : IImmediateCommand {
  ::RewardEntry RewardEntry;
};

struct ClaimRewardsRequest : ICommand {
  std::vector<RewardEntry> RewardEntries;
  std::vector<ClaimInfo> ClaimInfos;
};
struct ClaimRewardsResponse : IImmediateCommand {
  std::vector<RewardClaim> RewardClaims;
  std::vector<ClaimInfo> ClaimInfos;  ///< those of the request
  std::string Error;
};

struct SubmitCreatorCodeRequest : ICommand {
  std::string Code;
};
struct SubmitCreatorCodeResponse : IImmediateCommand {
  std::string Error;
  std::vector<RewardClaim> RewardClaims;
};
