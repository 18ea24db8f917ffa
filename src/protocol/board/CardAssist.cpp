/*
 * Makes the drag-assist commands and the slot previews inside them readable by reflection.
 * Boost.Describe gets the bases and members of a struct, and the registration macros then take the
 * types by name.
 */
#include "protocol/board/CardAssist.h"

#include "engine/reflect/Register.h"

// An enumerator added in the header has to be added to this list by hand too.
REGISTER_ENUM(SlotEffectPreview, NoEffect, PositiveEffect, NegativeEffect);
// The second argument names the bases, the third the members. A misspelt member doesn't compile,
// but one left out compiles and is simply absent from the description.
BOOST_DESCRIBE_STRUCT(SendPlayableCardSlotsCommand, (ICommand),
                      (card_slot_ids, player_id, SourceCard))
BOOST_DESCRIBE_STRUCT(ClearPlayableCardSlotsCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(SendTargetedLocationCardSlotCommand, (ICommand),
                      (show_singular_slot, target_row, target_column, card_slot_ids, player_id))
BOOST_DESCRIBE_STRUCT(CardSlotEffectInfo, (), (slot_id, slot_effect_preview))
BOOST_DESCRIBE_STRUCT(CardSlotAffectedIds, (), (slot_id, affected_slots))
BOOST_DESCRIBE_STRUCT(SendAffectedCardSlotsForAllSlotsCommand, (ICommand), (affected_slot_map))
REGISTER_RECORD(SendPlayableCardSlotsCommand);
REGISTER_RECORD(ClearPlayableCardSlotsCommand);
REGISTER_RECORD(SendTargetedLocationCardSlotCommand);
REGISTER_RECORD(CardSlotEffectInfo);
REGISTER_RECORD(CardSlotAffectedIds);
REGISTER_RECORD(SendAffectedCardSlotsForAllSlotsCommand);
