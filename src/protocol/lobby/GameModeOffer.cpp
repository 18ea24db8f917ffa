/*
 * Describes and registers the offer of game modes and the selection. Only the selection carries
 * `QueuedForInGameReconnect`.
 */
#include "protocol/lobby/GameModeOffer.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(OfferGameModesCommand, (ICommand), (all_game_modes))
BOOST_DESCRIBE_STRUCT(GameModeSelectedCommand, (ICommand), (game_mode_selected, GameType))
REGISTER_RECORD(OfferGameModesCommand);
REGISTER_RECORD(GameModeSelectedCommand, QueuedForInGameReconnect);
