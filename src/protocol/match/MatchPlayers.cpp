/*
 * Describes and registers who plays, who watches and which side is this client's. Only the
 * spectator update carries `IgnoredByCommandSession`.
 */
#include "protocol/match/MatchPlayers.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SetCurrentPlayerIdCommand, (ICommand), (value))
BOOST_DESCRIBE_STRUCT(SetPlayerInfoCommand, (ICommand), (PlayerId, Info))
BOOST_DESCRIBE_STRUCT(InGameSpectatorUpdateCommand, (ICommand), (spectator_names))
REGISTER_RECORD(SetCurrentPlayerIdCommand);
REGISTER_RECORD(SetPlayerInfoCommand);
REGISTER_RECORD(InGameSpectatorUpdateCommand, IgnoredByCommandSession);
