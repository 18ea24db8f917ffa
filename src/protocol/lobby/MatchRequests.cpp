/*
 * Describes and registers the commands that start, join, rejoin, quit or cancel a match. The flags
 * sort them: requests to play or watch carry `PreloadMatchScene`, quitting carries
 * `QueuedForInGameReconnect`, and the rest have none.
 */
#include "protocol/lobby/MatchRequests.h"

#include "engine/reflect/Register.h"

// An empty member list still records the base, and the type alone tells what is being asked for.
BOOST_DESCRIBE_STRUCT(MatchPlayRankedRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(MatchPlayTeamBuilderRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(MatchPlayPracticeRequest, (ICommand),
                      (GameMode, TimerEnabled, OpponentProId, Difficulty))
BOOST_DESCRIBE_STRUCT(MatchPlayDailyChallengeRequest, (ICommand), (ScenarioId))
BOOST_DESCRIBE_STRUCT(MatchPlayJourneyRequest, (ICommand), (ScenarioId, NodeId, Label))
BOOST_DESCRIBE_STRUCT(MatchPlayPvpChallengeRequest, (ICommand), (ChallengeId))
BOOST_DESCRIBE_STRUCT(CentralCircuitPlayRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(MatchJoinRequest, (ICommand), (matchId))
BOOST_DESCRIBE_STRUCT(MatchJoinResponse, (ICommand), (ErrorMsg))
BOOST_DESCRIBE_STRUCT(MatchIdCommand, (ICommand), (MatchId))
BOOST_DESCRIBE_STRUCT(MatchRejoinRequest, (ICommand), (LastSyncId, MatchId))
BOOST_DESCRIBE_STRUCT(MatchQuitCommand, (ICommand), (TerminateConnection))
BOOST_DESCRIBE_STRUCT(CancelMatchmakingRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(CancelMatchmakingResponse, (ICommand), (Success))
REGISTER_RECORD(MatchPlayRankedRequest, PreloadMatchScene);
REGISTER_RECORD(MatchPlayTeamBuilderRequest, PreloadMatchScene);
REGISTER_RECORD(MatchPlayPracticeRequest, PreloadMatchScene);
REGISTER_RECORD(MatchPlayDailyChallengeRequest, PreloadMatchScene);
REGISTER_RECORD(MatchPlayJourneyRequest, PreloadMatchScene);
REGISTER_RECORD(MatchPlayPvpChallengeRequest, PreloadMatchScene);
REGISTER_RECORD(CentralCircuitPlayRequest, PreloadMatchScene);
// Watching preloads the match scene just as playing does.
REGISTER_RECORD(MatchJoinRequest, PreloadMatchScene);
REGISTER_RECORD(MatchJoinResponse);
REGISTER_RECORD(MatchIdCommand);
// Has no `PreloadMatchScene`, unlike the requests above that begin a match or join one.
REGISTER_RECORD(MatchRejoinRequest);
// The only command here that is registered for queuing, so `TerminateConnection` has to make sense
// when it is sent later too.
REGISTER_RECORD(MatchQuitCommand, QueuedForInGameReconnect);
REGISTER_RECORD(CancelMatchmakingRequest);
REGISTER_RECORD(CancelMatchmakingResponse);

std::string CancelMatchmakingResponse::ToString() const {
  return fmt::format("Success: {})", Success ? "True" : "False");
}
