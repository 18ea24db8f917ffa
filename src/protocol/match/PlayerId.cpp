/*
 * Registers who takes part and which side of the screen shows them, by name.
 */
#include "protocol/match/PlayerId.h"

#include "engine/reflect/Register.h"

// Spectator is 99 and Null is 100, so a value isn't a position in this list.
REGISTER_ENUM(PlayerId, P0, P1, Spectator, Null);
REGISTER_ENUM(PlayerSide, Player, Opponent);
