/*
 * Describes and registers the team builder decks, their offer and the selection. The selection
 * returns a whole deck record, `card_pools` included, and alone carries
 * `QueuedForInGameReconnect`.
 */
#include "protocol/lobby/TeamBuilderDeckOffer.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(TeamBuilderDeckDbRecord, (), (id, name, description, card_pools))
BOOST_DESCRIBE_STRUCT(OfferTeamBuilderDecksCommand, (ICommand), (decks))
BOOST_DESCRIBE_STRUCT(TeamBuilderDeckSelectedCommand, (ICommand), (team_builder_deck_selected))
REGISTER_RECORD(TeamBuilderDeckDbRecord);
REGISTER_RECORD(OfferTeamBuilderDecksCommand);
REGISTER_RECORD(TeamBuilderDeckSelectedCommand, QueuedForInGameReconnect);
