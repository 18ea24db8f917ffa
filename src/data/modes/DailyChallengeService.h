#pragma once

#include <array>

#include "data/DatabaseService.h"
#include "protocol/modes/DailyChallenge.h"

struct RewardEntryUpdated;
struct RewardsClaimed;

/// Today's challenge, or how the player does in it, has been read again.
struct DailyChallengeUpdated {};

/// One match a day, the same for everybody, with a reward for whoever wins it.
class DailyChallengeService : public DatabaseService {
 public:
  /// Today's.
  bool Completed() const { return _details.Completed; }
  DateTime NextReset() const { return _details.NextReset; }
  /// With nothing in it until the server has sent it.
  const DailyChallengePlayerData& Data() const;

  /// How many challenges the player has won at the first attempt, at the second...; the last counts
  /// those that took six and more.
  std::array<int32_t, 6> CompletionsByAttempts() const;
  /// Until the next challenge: "2h 11m", "5m". Minutes are rounded up; empty: it is there.
  static std::string FormatTimeLeft(TimeSpan left);

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {DailyChallengesDetailsReq{}}; }
  bool IsLoaded() const override { return _details.Data.has_value(); }
  std::string_view WhatExpires() const override { return "daily challenge"; }
  void Unload() override;

 private:
  std::string Contents() const override;
  std::vector<DateTime> Ends() const override { return {NextReset()}; }
  void OnDetails(const DailyChallengesDetailsRes& response);
  void OnRewardEntry(const RewardEntryUpdated& event);
  void OnRewardsClaimed(const RewardsClaimed& event);

  DailyChallengesDetailsRes _details;
};
