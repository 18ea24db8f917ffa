/*
 * Describes and registers the debug panel's commands: starting bot matches and tournaments,
 * reassigning missions and arcade machines, setting a score, and copying the card database. Only
 * that copy has a response with content, a success flag and an error text; the bot responses are
 * empty.
 */
#include "protocol/devtools/DeveloperCommands.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(BotStartMatchCommand, (ICommand), (Mode))
BOOST_DESCRIBE_STRUCT(BotStartTournamentCommand, (ICommand), (Count))
BOOST_DESCRIBE_STRUCT(BotJoinMatchResponse, (ICommand), ())
BOOST_DESCRIBE_STRUCT(BotStartMatchResponse, (ICommand), ())
BOOST_DESCRIBE_STRUCT(ForceReassignMissionsRequest, (ICommand), (DailyMissions, WeeklyMissions))
BOOST_DESCRIBE_STRUCT(ForceReassignArcadeMachinesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(CheatSetScoreCommand, (ICommand), (WhichPlayer, Score))
BOOST_DESCRIBE_STRUCT(SynchronizeCardDatabaseRequest, (ICommand), (FromEnv, ToEnv))
BOOST_DESCRIBE_STRUCT(SynchronizeCardDatabaseResponse, (ICommand), (Success, Err))
REGISTER_RECORD(BotStartMatchCommand);
REGISTER_RECORD(BotStartTournamentCommand);
REGISTER_RECORD(BotJoinMatchResponse);
REGISTER_RECORD(BotStartMatchResponse);
REGISTER_RECORD(ForceReassignMissionsRequest);
REGISTER_RECORD(ForceReassignArcadeMachinesRequest);
// CheatSetScoreCommand has a field of this enum, whose values are registered by name. A new value
// has to be added here as well as in the header.
REGISTER_ENUM(CheatPlayer, Player, Opponent);
REGISTER_RECORD(CheatSetScoreCommand);
REGISTER_RECORD(SynchronizeCardDatabaseRequest);
REGISTER_RECORD(SynchronizeCardDatabaseResponse);
