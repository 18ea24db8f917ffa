/*
 * Carries the messages that fetch and claim the daily present, and the state kept of it.
 * DailyDripService takes a non-empty Error in a response as failure.
 */
#pragma once

#include <string>

#include "net/Command.h"
#include "progression/Reward.h"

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
  std::string Error;
};
