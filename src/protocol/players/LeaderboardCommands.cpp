/*
 * Describes and registers the leaderboard types and the queries for the list of boards, the top
 * rows, the player's own row and the rows around the player. GetLeaderboardsResponse supplies the
 * boards, whose Name is the key that the other requests send.
 */
#include "protocol/players/LeaderboardCommands.h"

#include "engine/reflect/Register.h"

// LeaderboardMap is a class of its own derived from Rest, so it gets the shape of a map by this
// specialization. It has to stand before the first use that would instantiate the general
// template.
template <>
struct detail::Shape<LeaderboardMap> : MapShape<LeaderboardMap> {};

BOOST_DESCRIBE_STRUCT(LeaderboardDetails, (),
                      (Name, Title, Subtitle, HeaderIconName, ScoreIconName, UnixExpireTime))
BOOST_DESCRIBE_STRUCT(LeaderboardValue, (), (PlayerId, PlayerName, Score, Rank, Rating))
BOOST_DESCRIBE_STRUCT(GetLeaderboardsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetLeaderboardsResponse, (IImmediateCommand), (Leaderboards))
BOOST_DESCRIBE_STRUCT(GetTopLeaderboardRequest, (ICommand), (LeaderboardKey, TopN))
BOOST_DESCRIBE_STRUCT(GetTopLeaderboardResponse, (IImmediateCommand), (Leaderboard, LeaderboardKey))
BOOST_DESCRIBE_STRUCT(GetPlayerRankAndScoreRequest, (ICommand), (LeaderboardKey))
BOOST_DESCRIBE_STRUCT(GetPlayerRankAndScoreResponse, (IImmediateCommand),
                      (PlayerLeaderboardDetails, LeaderboardKey))
BOOST_DESCRIBE_STRUCT(GetPlayerLeaderboardRequest, (ICommand),
                      (Leaderboard, BeforeCount, AfterCount))
BOOST_DESCRIBE_STRUCT(GetPlayerLeaderboardResponse, (IImmediateCommand), (Leaderboard))
REGISTER_RECORD(LeaderboardDetails);
REGISTER_RECORD(LeaderboardValue);
REGISTER_RECORD(GetLeaderboardsRequest);
REGISTER_RECORD(GetLeaderboardsResponse);
REGISTER_RECORD(GetTopLeaderboardRequest);
REGISTER_RECORD(GetTopLeaderboardResponse);
// The only request here that is registered with an extra flag.
REGISTER_RECORD(GetPlayerRankAndScoreRequest, DoesNotTriggerConnectionWarning);
REGISTER_RECORD(GetPlayerRankAndScoreResponse);
REGISTER_RECORD(GetPlayerLeaderboardRequest);
REGISTER_RECORD(GetPlayerLeaderboardResponse);
