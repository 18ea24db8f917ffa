/*
 * Asks a test server for leaderboards through LeaderboardService and checks what comes back by
 * events. The fixture signs in, waits for the connection and turns each answer into a key and a
 * line of text, which Next hands out in the order of arrival. The tests therefore have to take
 * every answer they asked for, or the next check would see an old one. Updates of the list of
 * boards are only counted.
 */
#include "data/social/LeaderboardService.h"
#include "protocol/session/ConnectionEvents.h"
#include "server/Profile.h"
#include "tests/net/OnlineTest.h"

namespace {
using testing::ElementsAre;

/// A player who looks up where he stands.
class LeaderboardTest : public OnlineTest {
 protected:
  LeaderboardTest() {
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
    // The listeners are in place before the first request, so no answer can slip by.
    Listen<LeaderboardsUpdated>([this](const auto&) { ++updates; });
    Listen<ReceivedTopLeaderboard>(
        [this](const auto& event) { Take(event.Leaderboard, event.LeaderboardKey); });
    Listen<ReceivedPlayerLeaderboard>(
        [this](const auto& event) { Take(event.Leaderboard, "around"); });
    Listen<ReceivedPlayerRankAndScore>([this](const auto& event) {
      // The row stays empty when the answer has no entry for the player, which is how a missing
      // rank shows in the tests.
      std::string row;
      for (const auto& [board, own] : event.PlayerLeaderboardDetails) {
        row = fmt::format("{} {} {}", own.Rank, own.PlayerName, own.Score);
      }
      rows.emplace_back(event.LeaderboardKey, row);
    });
    boards.Request();
    EXPECT_TRUE(PlayUntil([this] { return boards.IsLoaded(); }));
  }
  void Take(const LeaderboardValuesByRank& leaderboard, const std::string& key) {
    std::string names;
    for (const auto& [rank, row] : leaderboard) {
      // The rank is both the key and a part of the row, and the two must agree.
      EXPECT_EQ(row.Rank, rank);
      names += fmt::format("{}{} {}", names.empty() ? "" : ", ", rank, row.PlayerName);
    }
    rows.emplace_back(key, names);
  }
  /// The next answer: what it is about, and its rows.
  std::pair<std::string, std::string> Next() {
    EXPECT_TRUE(PlayUntil([this] { return !rows.empty(); }));
    // EXPECT doesn't end the function, and front() of an empty vector is undefined, so a missing
    // answer gives an empty pair.
    if (rows.empty()) return {};
    const auto first = rows.front();
    rows.erase(rows.begin());
    return first;
  }

  LeaderboardService& boards = Service<LeaderboardService>();
  int updates = 0;
  std::vector<std::pair<std::string, std::string>> rows;
};

TEST_F(LeaderboardTest, ThePlayerStandsWhereHeBelongs) {
  const struct {
    const char* key;
    const char* top;
    const char* own;
  } cases[] = {
      {"OverallRanking", "1 Buttercup, 2 Glitchard, 3 Bellamy", "6 Momo 1264"},
      {"CentralCircuitFastestTime", "1 LastTrainHome, 2 Bellamy, 3 Buttercup", "14 Momo 1874"},
      {"CentralCircuitHighScore", "1 LastTrainHome, 2 Bellamy, 3 Buttercup", "14 Momo 3052"},
      {"TavosToday", "1 OneMoreMatch, 2 Buttercup, 3 NotABot", "9 Momo 41"},
      {"Nothing", "", ""},
  };
  for (const auto& [key, top, own] : cases) {
    boards.RequestTopLeaderboard(key, 3);
    boards.RequestPlayerRankAndScore(key);
    EXPECT_EQ(Next(), std::pair(std::string(key), std::string(top)));
    EXPECT_EQ(Next(), std::pair(std::string(key), std::string(own)));
  }
  // He is on rank 6, so two above and one below give the ranks 4 to 7.
  boards.RequestPlayerLeaderboard("OverallRanking", 2, 1);
  EXPECT_EQ(Next().second, "4 GrandmaWatt, 5 LastTrainHome, 6 Momo, 7 QuietDrummer");

  PlayerInfoAndStats profile = server::Profile(*server->LatestPlayer());
  // The profile is a copy and counts only once SetProfile has written it back. With 5000 he is
  // first, so there is nobody above him and only rank 2 below.
  profile.Details.Stats.Rating = 5000;
  profile.Details.TavosToday = 0;
  server::SetProfile(*server->LatestPlayer(), profile);
  boards.RequestPlayerLeaderboard("OverallRanking", 2, 1);
  EXPECT_EQ(Next().second, "1 Momo, 2 Buttercup");
  boards.RequestPlayerRankAndScore("TavosToday");
  // With 0 he has no rank on this board at all, not the last one.
  EXPECT_EQ(Next().second, "");
}

TEST_F(LeaderboardTest, TheListSaysWhenTheyBeginAnew) {
  const auto expire = [this](const DateTime& now) {
    std::string seen;
    for (const auto& [key, board] : *boards.Leaderboards()) {
      EXPECT_EQ(board.Name, key);
      const int64_t left = board.UnixExpireTime - now.ToUnixSeconds();
      // An expire time of 0 means that the board never begins anew. The others are compared with
      // the time passed in, not with the clock.
      seen += board.UnixExpireTime == 0 ? "never " : left > 0 ? "later " : "over ";
    }
    return seen;
  };
  EXPECT_EQ(boards.Leaderboards()->front().first, "OverallRanking");
  EXPECT_EQ(expire(DateTime::UtcNow()), "never later later later ");
  const DateTime later = DateTime::UtcNow() + TimeSpan::FromDays(30);
  // The same list is merely judged 30 days later, as nothing has been asked for yet.
  EXPECT_EQ(expire(later), "never over over over ");
  // The clock itself moves as well, so the next request brings new expire times.
  DateTime::SetClock([later] { return later; });
  const int before = updates;
  boards.Request();
  EXPECT_TRUE(PlayUntil([&] { return updates > before; }));
  EXPECT_EQ(expire(later), "never later later later ");

  // Whoever looks at them goes on seeing the old ones until there are others.
  boards.Unload();
  // The one update is that of the request above: Unload itself announces nothing.
  EXPECT_EQ(updates, before + 1);
  view.DispatchEvent(GetLeaderboardsResponse{});
  // Even an answer without boards is announced, but the service doesn't count as loaded by it.
  EXPECT_EQ(updates, before + 2);
  EXPECT_FALSE(boards.IsLoaded());
}
}  // namespace
