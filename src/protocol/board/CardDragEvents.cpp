/*
 * Describes and registers the commands for the start and end of a drag and for the glow of the
 * coin counter.
 */
#include "protocol/board/CardDragEvents.h"

#include "engine/reflect/Register.h"

// Fields are matched by their exact spelling, hence wasCanceled beside card_id.
BOOST_DESCRIBE_STRUCT(CardDragBeginCommand, (ICommand), (card_id, owner_id))
BOOST_DESCRIBE_STRUCT(CardDragEndCommand, (ICommand), (card_id, owner_id, wasCanceled))
BOOST_DESCRIBE_STRUCT(SetCoinSlotGlow, (ICommand), (numCoins))
BOOST_DESCRIBE_STRUCT(ResetCoinSlotGlow, (ICommand), ())
REGISTER_RECORD(CardDragBeginCommand);
REGISTER_RECORD(CardDragEndCommand);
REGISTER_RECORD(SetCoinSlotGlow);
REGISTER_RECORD(ResetCoinSlotGlow);
