/*
 * Describes and registers what a player does during a match: moving cards, asking for slots,
 * selecting and passing. Moves, slot queries and slot selections get their `TurnIndex` from
 * `TurnIndexedCommand`, so their own lists leave it out.
 */
#include "protocol/match/PlayerActions.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(AbilityFlavor, FlavorNone, FlavorEnergy, FlavorMoxie, FlavorFloral, FlavorDuvo,
              FlavorCosmic, FlavorMagic, FlavorCyber, FlavorDistortion);
// `PassTurnCommand` derives straight from `ICommand` and lists a `TurnIndex` of its own, so code
// that handles `TurnIndexedCommand` doesn't cover it.
BOOST_DESCRIBE_STRUCT(TurnIndexedCommand, (ICommand), (TurnIndex))
BOOST_DESCRIBE_STRUCT(MoveCardCommand, (TurnIndexedCommand),
                      (card_id, slot_id, origin_slot_id, Flavor))
BOOST_DESCRIBE_STRUCT(CardDragCanceledCommand, (TurnIndexedCommand), (card_id))
BOOST_DESCRIBE_STRUCT(GetTargetedLocationCardSlotsCommand, (TurnIndexedCommand), (card_id))
BOOST_DESCRIBE_STRUCT(GetPlayableCardSlotsCommand, (TurnIndexedCommand), (card_id))
BOOST_DESCRIBE_STRUCT(GetAffectedCardSlotsCommand, (TurnIndexedCommand), (card_id))
BOOST_DESCRIBE_STRUCT(SelectSlotCommand, (TurnIndexedCommand), (slot_id))
BOOST_DESCRIBE_STRUCT(SelectCardCommand, (ICommand), (card_id))
BOOST_DESCRIBE_STRUCT(PassTurnCommand, (ICommand), (TurnIndex))
REGISTER_RECORD(TurnIndexedCommand);
REGISTER_RECORD(MoveCardCommand, QueuedForInGameReconnect);
REGISTER_RECORD(CardDragCanceledCommand);
// The three slot queries carry `DoesNotTriggerConnectionWarning` and are not registered for
// queuing, unlike the moves and selections.
REGISTER_RECORD(GetTargetedLocationCardSlotsCommand, DoesNotTriggerConnectionWarning);
REGISTER_RECORD(GetPlayableCardSlotsCommand, DoesNotTriggerConnectionWarning);
REGISTER_RECORD(GetAffectedCardSlotsCommand, DoesNotTriggerConnectionWarning);
REGISTER_RECORD(SelectSlotCommand, QueuedForInGameReconnect);
// Queued like the other selection, but without a turn index in its description.
REGISTER_RECORD(SelectCardCommand, QueuedForInGameReconnect);
REGISTER_RECORD(PassTurnCommand, QueuedForInGameReconnect);
