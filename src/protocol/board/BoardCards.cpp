/*
 * Makes the commands that set up card slots and create, update, show, hide or remove cards known
 * to reflection, so that CommandConverter can build them by name.
 */
#include "protocol/board/BoardCards.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(RemoveCardReason, None, Power, Erase, Transform, Eject, Reset, DeckBuilding);
// Member names serve as JSON keys, so renaming one changes the message format.
BOOST_DESCRIBE_STRUCT(PopulateOrInstantiateCardSlotCommand, (ICommand), (card_slot_data))
BOOST_DESCRIBE_STRUCT(InstantiateCardCommand, (ICommand), (card_data))
BOOST_DESCRIBE_STRUCT(UpdateCardCommand, (ICommand), (card_data))
BOOST_DESCRIBE_STRUCT(DestroyCardCommand, (ICommand), (card_id))
BOOST_DESCRIBE_STRUCT(RemoveCardCommand, (ICommand), (card_id, RemoveReason))
BOOST_DESCRIBE_STRUCT(SetCardVisibilityCommand, (ICommand), (CardEntityId, Visible))
REGISTER_RECORD(PopulateOrInstantiateCardSlotCommand);
REGISTER_RECORD(InstantiateCardCommand);
REGISTER_RECORD(UpdateCardCommand);
REGISTER_RECORD(DestroyCardCommand);
REGISTER_RECORD(RemoveCardCommand);
REGISTER_RECORD(SetCardVisibilityCommand);
