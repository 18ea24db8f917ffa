/*
 * Keeps the map of leaderboards that the server sends and passes ranks and rows straight on as
 * events. The Request methods only send a question; the answer comes back through the listener
 * that Initialize registers for its type. The stored map also gives the times at which this data
 * runs out.
 */
#include "data/social/LeaderboardService.h"

#include "data/player/PlayerInfoService.h"

REGISTER_DATABASE_SERVICE(LeaderboardService);

void LeaderboardService::Initialize() {
  Listen(&LeaderboardService::OnLeaderboards);
  Listen(&LeaderboardService::OnTopLeaderboard);
  Listen(&LeaderboardService::OnPlayerRankAndScore);
  Listen(&LeaderboardService::OnPlayerLeaderboard);
}

void LeaderboardService::Unload() {
  _leaderboards.reset();
  DatabaseService::Unload();
}

std::vector<DateTime> LeaderboardService::Ends() const {
  // Before the map has come, an empty one stands in, so there are no ends. An expiry of 0 means
  // that the board has none: it becomes DateTime::Max, since as a Unix time it would lie in 1970
  // and look long past.
  return EndsOf(_leaderboards.value_or(LeaderboardMap()), [](const auto& board) {
    const int64_t end = board.second.UnixExpireTime;
    return end != 0 ? DateTime::FromUnixSeconds(end) : DateTime::Max();
  });
}

void LeaderboardService::RequestTopLeaderboard(const std::string& key, int amount) {
  Read(GetTopLeaderboardRequest{.LeaderboardKey = key, .TopN = amount});
}
void LeaderboardService::RequestPlayerRankAndScore(const std::string& key) {
  Read(GetPlayerRankAndScoreRequest{.LeaderboardKey = key});
}
void LeaderboardService::RequestPlayerLeaderboard(const std::string& key, int before, int after) {
  Read(GetPlayerLeaderboardRequest{.Leaderboard = key, .BeforeCount = before, .AfterCount = after});
}

void LeaderboardService::OnLeaderboards(const GetLeaderboardsResponse& response) {
  // Asked before Receive stores the map: afterwards IsLoaded() would be true on the first load,
  // too, and the profile would be read needlessly.
  const bool isReadAgain = IsLoaded();
  Receive(_leaderboards, response.Leaderboards);
  ExecuteLoad(LeaderboardsUpdated{});
  // When the day's board has begun anew, today's Tavos in his profile have, too.
  if (isReadAgain) GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
}
void LeaderboardService::OnTopLeaderboard(const GetTopLeaderboardResponse& response) {
  DispatchEvent(ReceivedTopLeaderboard{response.Leaderboard, response.LeaderboardKey});
}
void LeaderboardService::OnPlayerRankAndScore(const GetPlayerRankAndScoreResponse& response) {
  DispatchEvent(
      ReceivedPlayerRankAndScore{response.PlayerLeaderboardDetails, response.LeaderboardKey});
}
// Unlike the other two, this event carries no key, so a listener can't tell from it which board
// the rows are from.
void LeaderboardService::OnPlayerLeaderboard(const GetPlayerLeaderboardResponse& response) {
  DispatchEvent(ReceivedPlayerLeaderboard{response.Leaderboard});
}
