/*
 * Gives reflection the fields of the commands that open or close the player's choices.
 * SetCardsPlayableCommand carries a flag for each card, while the draggable command has a single
 * flag for its whole list.
 */
#include "protocol/match/PlayerChoices.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SetCardSlotsSelectableCommand, (ICommand), (card_slots_data))
BOOST_DESCRIBE_STRUCT(SetCardPlayableState, (), (card_id, value))
BOOST_DESCRIBE_STRUCT(SetCardsPlayableCommand, (ICommand), (cards))
BOOST_DESCRIBE_STRUCT(SetCardIsDraggableCommand, (ICommand), (card_ids, value))
BOOST_DESCRIBE_STRUCT(SetCardIsSelectableCommand, (ICommand), (card_id, value))
REGISTER_RECORD(SetCardSlotsSelectableCommand);
REGISTER_RECORD(SetCardPlayableState);
REGISTER_RECORD(SetCardsPlayableCommand);
REGISTER_RECORD(SetCardIsDraggableCommand);
REGISTER_RECORD(SetCardIsSelectableCommand);
