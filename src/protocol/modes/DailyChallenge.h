#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/device/DateTime.h"
#include "protocol/Command.h"
#include "protocol/progression/Reward.h"

/// How the player does in the daily challenges.
struct DailyChallengePlayerData {
  int32_t Attempts = 0;  ///< at today's
  // Days in a row on which he has won.
  int32_t CurrentStreak = 0;
  int32_t HighestStreak = 0;
  int32_t LifetimeWins = 0;
  DateTime LeaderboardReset;
  /// How many he has won at the first attempt, "N1", at the second, "N2", and so on.
  std::map<std::string, int32_t> CompletionsByAttempts;
  ::RewardEntry RewardEntry;  ///< today's
};

struct DailyChallengesDetailsReq : ICommand {};
struct DailyChallengesDetailsRes : IImmediateCommand {
  bool Completed = false;  ///< today's
  DateTime NextReset;      ///< when there is a new one
  std::optional<DailyChallengePlayerData> Data;
};
