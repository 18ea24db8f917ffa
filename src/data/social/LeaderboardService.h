#pragma once

#include "data/DatabaseService.h"
#include "protocol/players/LeaderboardCommands.h"

/// The page with the leaderboards is being looked at.
struct LeaderBoardVisible {};

struct LeaderboardsUpdated {};

// Rows that somebody has asked for: look at the key.
struct ReceivedTopLeaderboard {
  LeaderboardValuesByRank Leaderboard;
  std::string LeaderboardKey;
};
struct ReceivedPlayerRankAndScore {
  LeaderboardValuesByLeaderboard PlayerLeaderboardDetails;
  std::string LeaderboardKey;
};
struct ReceivedPlayerLeaderboard {
  LeaderboardValuesByRank Leaderboard;
};

/// Which leaderboards there are. Their rows aren't kept: they pass through as events.
class LeaderboardService : public DatabaseService {
 public:
  /// None until the server has sent them.
  const std::optional<LeaderboardMap>& Leaderboards() const { return _leaderboards; }

  // By `LeaderboardDetails::Name`.
  void RequestTopLeaderboard(const std::string& key, int amount);
  void RequestPlayerRankAndScore(const std::string& key);
  void RequestPlayerLeaderboard(const std::string& key, int before, int after);

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetLeaderboardsRequest{}}; }
  bool IsLoaded() const override { return _leaderboards.has_value(); }
  std::string_view WhatExpires() const override { return "leaderboards"; }
  void Unload() override;

 private:
  std::vector<DateTime> Ends() const override;
  void OnLeaderboards(const GetLeaderboardsResponse& response);
  void OnTopLeaderboard(const GetTopLeaderboardResponse& response);
  void OnPlayerRankAndScore(const GetPlayerRankAndScoreResponse& response);
  void OnPlayerLeaderboard(const GetPlayerLeaderboardResponse& response);

  std::optional<LeaderboardMap> _leaderboards;
};
