/*
 * Ranks the player, other accounts and the people of the data on four leaderboards, and turns each
 * board's round when its time is over. GetLeaderboards moves the stored ends on, and reading or
 * counting a score goes through it first. In the first round scores come from profiles. Later a
 * player's own lie in his stored FreshScores, while those of the data's people are worked out from
 * their profiles. Rows joins both kinds into one sorted list, from which the requests cut their
 * parts.
 */
#include "server/services/Leaderboards.h"

#include <boost/json/serialize.hpp>

#include "engine/reflect/Register.h"
#include "protocol/players/LeaderboardCommands.h"
#include "server/Days.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Profile.h"
#include "server/Service.h"
#include "server/match/rules/Dice.h"

namespace server {

/// A player's scores on those leaderboards that have begun anew since the first day, by their keys.
/// On the others his profile counts.
struct FreshScores : ICommand {
  // A missing key means that the first round still runs; a 0 means that a later round has begun
  // without a score so far.
  std::map<std::string, int64_t> Scores;
};
BOOST_DESCRIBE_STRUCT(FreshScores, (ICommand), (Scores))
REGISTER_RECORD(FreshScores);

namespace {
/// What a leaderboard counts, as everybody's profile has it. 0: he hasn't begun.
struct Board {
  std::string_view key;
  int64_t (*score)(const PlayerDetails& details);
  bool leastWins = false;
  TimeSpan period = kWeek;
};
constexpr std::string_view kFastestRun = "CentralCircuitFastestTime";
constexpr std::string_view kBestRun = "CentralCircuitHighScore";
constexpr std::string_view kTavosToday = "TavosToday";
constexpr Board kBoards[] = {
    {"OverallRanking", [](const PlayerDetails& of) -> int64_t { return of.Stats.Rating; }},
    {kFastestRun, [](const PlayerDetails& of) { return of.CCFastestTime; }, true},
    {kBestRun, [](const PlayerDetails& of) -> int64_t { return of.CCHighestScore; }},
    {kTavosToday, [](const PlayerDetails& of) -> int64_t { return of.TavosToday; }, false, kDay},
};
const Board* Find(std::string_view key) {
  const auto found = std::ranges::find(kBoards, key, &Board::key);
  return found == std::end(kBoards) ? nullptr : found;
}

/// In each later round the data's people do a little worse than their best, each by his own luck.
int64_t ScoreOfRound(const Board& board, const PlayerInfoAndStats& person, int64_t roundEnd) {
  // The seed depends on the round and the person alone, so asking again within a round doesn't
  // change the score. With 25 thrown, a score of 1000 becomes 750, and a time of 200, where less
  // wins, becomes 250.
  const int worse = match::Dice(uint64_t(roundEnd) + person.PlayerId).Between(0, 40);
  return board.score(person.Details) * (100 + (board.leastWins ? worse : -worse)) / 100;
}

/// Their profiles show what the day's leaderboard does.
void BeginDayOfOthers(Player& player, int64_t dayEnd) {
  // Starts from the data's figures and not from the stored ones, as otherwise the losses of each
  // day would add up. Whoever isn't in the data keeps what he has.
  OtherPlayers firstDay;
  FromJson(boost::json::serialize(*player.Data().Find("OtherPlayers")), firstDay);
  auto others = player.Get<OtherPlayers>();
  for (auto& [id, person] : others.People) {
    const auto first = firstDay.People.find(id);
    if (first == firstDay.People.end()) continue;
    person.Details.TavosToday = int32_t(ScoreOfRound(*Find(kTavosToday), first->second, dayEnd));
  }
  player.Set(others);
}

/// Those whose time is over begin anew.
GetLeaderboardsResponse GetLeaderboards(Player& player, const GetLeaderboardsRequest&) {
  auto known = player.Get<GetLeaderboardsResponse>();
  for (auto& [key, details] : *known.Leaderboards) {
    const Board* board = Find(key);
    if (!board || details.UnixExpireTime == 0) continue;
    const int64_t end =
        NextEnd(DateTime::FromUnixSeconds(details.UnixExpireTime), board->period).ToUnixSeconds();
    // Stores the new end and compares the old one with it: equal ends mean that the round still
    // runs and nothing is to be reset.
    if (std::exchange(details.UnixExpireTime, end) == end) continue;
    player.Set(known);
    auto fresh = player.Get<FreshScores>();
    fresh.Scores[key] = 0;
    player.Set(fresh);
    if (key != kTavosToday) continue;
    // Today's Tavos are kept twice, in the fresh scores and in the profile, so both go back to 0
    // together.
    PlayerInfoAndStats profile = Profile(player);
    profile.Details.TavosToday = 0;
    SetProfile(player, profile);
    BeginDayOfOthers(player, end);
  }
  return known;
}

/// None: the leaderboard is still in its first round.
std::optional<int64_t> FreshScore(Player& player, const std::string& key) {
  GetLeaderboards(player, {});
  const auto fresh = player.Get<FreshScores>();
  const auto found = fresh.Scores.find(key);
  if (found == fresh.Scores.end()) return {};
  return found->second;
}

/// Keeps the better one, or with `adds` the sum.
void CountScore(Player& player, std::string_view board, int64_t score, bool adds) {
  const std::string key(board);
  const std::optional<int64_t> before = FreshScore(player, key);
  // In the first round nothing is stored here, since the profile counts. A score of 0 is no score,
  // such as the time of a run that wasn't won.
  if (!before || score == 0) return;
  // Any score beats 0. Otherwise, with a stored time of 320, 300 gives true == true and is kept;
  // with a stored high score of 80, 50 gives true == false and is dropped.
  const bool isBetter = *before == 0 || (score < *before) == Find(key)->leastWins;
  auto fresh = player.Get<FreshScores>();
  fresh.Scores[key] = adds ? *before + score : isBetter ? score : *before;
  player.Set(fresh);
}

/// From the first place on.
std::vector<LeaderboardValue> Rows(Player& player, const std::string& key) {
  std::vector<LeaderboardValue> rows;
  const Board* board = Find(key);
  if (!board) return rows;
  const bool isFirstRound = !FreshScore(player, key);
  int64_t roundEnd = 0;
  for (const auto known = GetLeaderboards(player, {});
       const auto& [name, details] : *known.Leaderboards) {
    if (name == key) roundEnd = details.UnixExpireTime;
  }
  ContactMap everybody = Others(player);
  const PlayerInfoAndStats own = Profile(player);
  everybody[own.PlayerId] = own;
  for (const auto& [id, each] : everybody) {
    int64_t score = board->score(each.Details);
    if (!isFirstRound) {
      // Somebody with an account counts with his own fresh score, or 0 if he has none. For the
      // data's people the day's Tavos are already in their profiles, put there by
      // BeginDayOfOthers, so they aren't lowered a second time.
      if (Player* account = id == own.PlayerId ? &player : FindAccount(player, id)) {
        score = FreshScore(*account, key).value_or(0);
      } else if (key != kTavosToday) {
        score = ScoreOfRound(*board, each, roundEnd);
      }
    }
    // A 0 would otherwise come first where the least wins.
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

// Points into `rows`, so it is valid only as long as they are. Null when he has no score on the
// board.
const LeaderboardValue* FindOwn(const Player& player, const std::vector<LeaderboardValue>& rows) {
  const auto own =
      std::ranges::find(rows, int32_t(Profile(player).PlayerId), &LeaderboardValue::PlayerId);
  return own == rows.end() ? nullptr : &*own;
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
  // The range may reach past both ends: from rank 2, a BeforeCount of 5 gives -3, and the part
  // simply begins at rank 1.
  return {.Leaderboard = Part(rows, int64_t(own->Rank) - request.BeforeCount,
                              int64_t(own->Rank) + request.AfterCount)};
}

const Service leaderboards{GetLeaderboards, GetTop, GetOwn, GetAround};
}  // namespace

void BeginNewRounds(Player& player) {
  GetLeaderboards(player, {});
}

void CountForLeaderboards(Player& player, int32_t tavos) {
  CountScore(player, kTavosToday, tavos, true);
  // Read only after CountScore, which may begin a new day and set the profile's Tavos to 0. A
  // profile read before that would bring yesterday's sum back when it is stored.
  PlayerInfoAndStats profile = Profile(player);
  profile.Details.TavosToday += tavos;
  SetProfile(player, profile);
}

void CountRunForLeaderboards(Player& player, int32_t score, int32_t seconds) {
  CountScore(player, kBestRun, score, false);
  CountScore(player, kFastestRun, seconds, false);
}

}  // namespace server
