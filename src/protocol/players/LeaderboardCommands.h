#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>

#include "engine/reflect/Rest.h"
#include "protocol/Command.h"

struct LeaderboardDetails {
  std::string Name;  ///< the key that requests ask for
  std::string Title;
  std::string Subtitle;
  std::string HeaderIconName;
  std::string ScoreIconName;   ///< of what is counted; empty: none
  int64_t UnixExpireTime = 0;  ///< when everybody begins anew; 0: never
};
/// In the server's order, which is that of the pages.
class LeaderboardMap : public Rest<LeaderboardDetails> {};

/// One row.
struct LeaderboardValue {
  int32_t PlayerId = 0;
  std::string PlayerName;
  int64_t Score = 0;
  int32_t Rank = 0;  ///< from 1
  int32_t Rating = 0;

  bool operator==(const LeaderboardValue&) const = default;
};
using LeaderboardValuesByRank = std::map<int32_t, LeaderboardValue>;
using LeaderboardValuesByLeaderboard = std::map<std::string, LeaderboardValue>;

struct GetLeaderboardsRequest : ICommand {};
struct GetLeaderboardsResponse : IImmediateCommand {
  std::optional<LeaderboardMap> Leaderboards;
};

struct GetTopLeaderboardRequest : ICommand {
  std::string LeaderboardKey;
  int32_t TopN = 0;
};
struct GetTopLeaderboardResponse : IImmediateCommand {
  LeaderboardValuesByRank Leaderboard;
  std::string LeaderboardKey;
};

struct GetPlayerRankAndScoreRequest : ICommand {
  std::string LeaderboardKey;
};
struct GetPlayerRankAndScoreResponse : IImmediateCommand {
  /// The player's own row; none: he isn't on it.
  LeaderboardValuesByLeaderboard PlayerLeaderboardDetails;
  std::string LeaderboardKey;
};

/// The player with this many rows above and below.
struct GetPlayerLeaderboardRequest : ICommand {
  std::string Leaderboard;  ///< the key
  int32_t BeforeCount = 0;
  int32_t AfterCount = 0;
};
struct GetPlayerLeaderboardResponse : IImmediateCommand {
  LeaderboardValuesByRank Leaderboard;
};
