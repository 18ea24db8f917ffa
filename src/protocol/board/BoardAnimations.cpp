/*
 * Describes and registers the board animation enums and commands for reflection. The descriptions
 * list the members to read and write, and the registrations let CommandConverter find a record by
 * the name in its envelope.
 */
#include "protocol/board/BoardAnimations.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(AnimBoard, AnimBoardStartEnergizing, AnimBoardStopEnergizing, AnimBoardShowRoll,
              AnimBoardEndShowRoll);
REGISTER_ENUM(AnimCardSlot, AnimCardSlotEnergizeOn, AnimCardSlotEnergizeOff,
              AnimCardSlotEnergizeSuspended, AnimCardSlotShowRoll, AnimCardSlotShowRollMiss);
REGISTER_ENUM(FinancialAnimationType, Frozen, Target, Bounds, Default);
BOOST_DESCRIBE_STRUCT(PlayBoardAnimationCommand, (ICommand), (animation))
BOOST_DESCRIBE_STRUCT(PlayProbabilityAnimationCommand, (ICommand),
                      (track_id, probability, is_anim_skipped))
BOOST_DESCRIBE_STRUCT(PlayProbabilityAnimationCommandV2, (ICommand),
                      (track_id, probability, is_anim_skipped, ActivationTrackLevel))
BOOST_DESCRIBE_STRUCT(PlayCardSlotAnimationCommand, (ICommand), (card_slot, animation))
BOOST_DESCRIBE_STRUCT(PlayCardSlotAnimationCommandV2, (ICommand), (card_slots, animation))
BOOST_DESCRIBE_STRUCT(FinancialAnimationInfo, (), (card_slot, animation_type, animation_duration))
BOOST_DESCRIBE_STRUCT(PlayCardSlotFinancialEffectCommand, (ICommand), (card_slot_effects))
BOOST_DESCRIBE_STRUCT(SlotNotificationCommand, (ICommand), (message, slot_id))
REGISTER_RECORD(PlayBoardAnimationCommand);
REGISTER_RECORD(PlayProbabilityAnimationCommand);
// The V2 types are separate names in the envelope, so a message of either form finds its own
// record.
REGISTER_RECORD(PlayProbabilityAnimationCommandV2);
REGISTER_RECORD(PlayCardSlotAnimationCommand);
REGISTER_RECORD(PlayCardSlotAnimationCommandV2);
// Not derived from ICommand, so CreateCommand would refuse it as a message of its own; it travels
// in the list of PlayCardSlotFinancialEffectCommand.
REGISTER_RECORD(FinancialAnimationInfo);
REGISTER_RECORD(PlayCardSlotFinancialEffectCommand);
REGISTER_RECORD(SlotNotificationCommand);
