/*
 * Describes the fields of the deck question and its answer for reflection, and registers both.
 */
#include "data/DeckCommands.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(GetDeckRequest, (ICommand), (PlayerId, DeckId, DeckType))
BOOST_DESCRIBE_STRUCT(GetDeckResponse, (IImmediateCommand), (Deck))
REGISTER_RECORD(GetDeckRequest);
REGISTER_RECORD(GetDeckResponse);
