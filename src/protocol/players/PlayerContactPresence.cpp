/*
 * Describes and registers a player's presence, which nests the match that the player is in, and
 * the visibility enum it uses.
 */
#include "protocol/players/PlayerContactPresence.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(PlayerVisibility, PlayerOffline, PlayerOnline, PlayerInvisible, MAXVIS);
BOOST_DESCRIBE_STRUCT(PlayerPresenceMatchInfo, (), (Id, GameType, Spectating))
BOOST_DESCRIBE_STRUCT(PlayerContactPresence, (), (VisibilityId, Status, CurrentMatch))
REGISTER_RECORD(PlayerPresenceMatchInfo);
REGISTER_RECORD(PlayerContactPresence);
