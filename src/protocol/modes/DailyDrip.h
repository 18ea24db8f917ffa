/*
 * Holds the daily present as the shop keeps it, and the commands to fetch and claim it.
 */
#pragma once

#include <string>

#include "protocol/Command.h"
#include "protocol/progression/Reward.h"

/// Today's present, as the card shop shows it.
struct ShopInventoryDailyDrip {
  Reward Item;
  bool Claimed = false;
};

struct GetDailyDripRequest : ICommand {};
struct GetDailyDripResponse : IImmediateCommand {
  ::Reward Reward;
  bool Claimed = false;
  std::string Error;
};

struct ClaimDailyDripRequest : ICommand {};
struct ClaimDailyDripResponse : IImmediateCommand {
  ::RewardClaim RewardClaim;
  // Shares the answer with RewardClaim, so both fields exist whatever the outcome.
  std::string Error;
};
