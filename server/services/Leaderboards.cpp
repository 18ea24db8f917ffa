#include "protocol/players/LeaderboardCommands.h"
#include "server/Days.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Profile.h"
#include "server/Service.h"

namespace server {
namespace {
/// What a leaderboard counts, as everybody's profile has it. 0: he hasn't begun.
struct Board {
  std::string_view key;
  int64_t (*score)(const PlayerDetails& details);
  bool leastWins = false;
  TimeSpan period = kWeek;
};
constexpr Board kBoards[] = {
    {"OverallRanking", [](const PlayerDetails& of) -> int64_t { return of.Stats.Rating; }},
    {"CentralCircuitFastestTime", [](const PlayerDetails& of) { return of.CCFastestTime; }, true},
    {"CentralCircuitHighScore",
     [](const PlayerDetails& of) -> int64_t { return of.CCHighestScore; }},
    {"TavosToday", [](const PlayerDetails& of) -> int64_t { return of.TavosToday; }, false, kDay},
};
const Board* Find(std::string_view key) {
  const auto found = std::ranges::find(kBoards, key, &Board::key);
  return found == std::end(kBoards) ? nullptr : found;
}

/// From the first place on.
std::vector<LeaderboardValue> Rows(const Player& player, const std::string& key) {
  std::vector<LeaderboardValue> rows;
  const Board* board = Find(key);
  if (!board) return rows;
  ContactMap everybody = Others(player);
  const PlayerInfoAndStats own = Profile(player);
  everybody[own.PlayerId] = own;
  for (const auto& [id, each] : everybody) {
    const int64_t score = board->score(each.Details);
    if (score == 0) continue;
    rows.push_back({.PlayerId = int32_t(id),
                    .PlayerName = each.NameAndHash.GetDisplayName(),
                    .Score = score,
                    .Rating = each.Details.Stats.Rating});
  }
  std::ranges::stable_sort(rows, [&](const LeaderboardValue& a, const LeaderboardValue& b) {
    return board->leastWins ? a.Score < b.Score : a.Score > b.Score;
  });
  for (size_t i = 0; i < rows.size(); ++i) rows[i].Rank = int32_t(i + 1);
  return rows;
}

/// Only these ranks, as far as there are any.
LeaderboardValuesByRank Part(const std::vector<LeaderboardValue>& rows, int64_t first,
                             int64_t last) {
  LeaderboardValuesByRank part;
  for (const LeaderboardValue& row : rows) {
    if (row.Rank >= first && row.Rank <= last) part[row.Rank] = row;
  }
  return part;
}

const LeaderboardValue* FindOwn(const Player& player, const std::vector<LeaderboardValue>& rows) {
  const auto own =
      std::ranges::find(rows, int32_t(Profile(player).PlayerId), &LeaderboardValue::PlayerId);
  return own == rows.end() ? nullptr : &*own;
}

GetLeaderboardsResponse GetLeaderboards(Player& player, const GetLeaderboardsRequest&) {
  auto known = player.Get<GetLeaderboardsResponse>();
  for (auto& [key, details] : *known.Leaderboards) {
    const Board* board = Find(key);
    if (!board || details.UnixExpireTime == 0) continue;
    details.UnixExpireTime =
        NextEnd(DateTime::FromUnixSeconds(details.UnixExpireTime), board->period).ToUnixSeconds();
  }
  return known;
}

GetTopLeaderboardResponse GetTop(Player& player, const GetTopLeaderboardRequest& request) {
  return {.Leaderboard = Part(Rows(player, request.LeaderboardKey), 1, request.TopN),
          .LeaderboardKey = request.LeaderboardKey};
}

GetPlayerRankAndScoreResponse GetOwn(Player& player, const GetPlayerRankAndScoreRequest& request) {
  GetPlayerRankAndScoreResponse response{.LeaderboardKey = request.LeaderboardKey};
  const std::vector<LeaderboardValue> rows = Rows(player, request.LeaderboardKey);
  if (const LeaderboardValue* own = FindOwn(player, rows)) {
    response.PlayerLeaderboardDetails[request.LeaderboardKey] = *own;
  }
  return response;
}

GetPlayerLeaderboardResponse GetAround(Player& player, const GetPlayerLeaderboardRequest& request) {
  const std::vector<LeaderboardValue> rows = Rows(player, request.Leaderboard);
  const LeaderboardValue* own = FindOwn(player, rows);
  if (!own) return {};
  return {.Leaderboard = Part(rows, int64_t(own->Rank) - request.BeforeCount,
                              int64_t(own->Rank) + request.AfterCount)};
}

const Service leaderboards{GetLeaderboards, GetTop, GetOwn, GetAround};
}  // namespace
}  // namespace server
