/*
 * Gives Boost.Describe the base and the fields of each deck builder command, then registers each
 * one as a record.
 */
#include "protocol/collection/DeckBuilderEvents.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(UpdateEditableDeckUI, (ICommand), (DeckModel))
BOOST_DESCRIBE_STRUCT(PopulateOrInstantiateDeckList, (ICommand), (decks, currentDeckId))
BOOST_DESCRIBE_STRUCT(DestroyDeck, (ICommand), (deck_id))
REGISTER_RECORD(UpdateEditableDeckUI);
REGISTER_RECORD(PopulateOrInstantiateDeckList);
REGISTER_RECORD(DestroyDeck);
