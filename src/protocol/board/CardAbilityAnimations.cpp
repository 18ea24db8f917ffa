/*
 * Describes and registers the commands for effects on single cards, such as changed health, cost
 * or owner, and abilities and powers that play. CommandConverter finds each by its registered name
 * and fills the members listed in its description.
 */
#include "protocol/board/CardAbilityAnimations.h"

#include "engine/reflect/Register.h"

// A listed name that isn't a member fails to compile, but a member left out of the list does not:
// it is simply unknown to reflection.
BOOST_DESCRIBE_STRUCT(AnimateAddHealthAbilityCommand, (ICommand),
                      (card_id_affected, card_affected_new_health, card_id_causing, IsBlooming))
BOOST_DESCRIBE_STRUCT(AnimateReduceHandCostAbilityCommand, (ICommand),
                      (card_id_affected, card_affected_new_cost, card_id_causing))
BOOST_DESCRIBE_STRUCT(AnimateApplyDamageAbilityCommand, (ICommand),
                      (card_id_affected, card_affected_new_health, card_id_causing))
BOOST_DESCRIBE_STRUCT(AnimateChangeOwnerOfCardCommand, (ICommand),
                      (card_id_affected, prev_owner, new_owner))
BOOST_DESCRIBE_STRUCT(AnimateAddBloomifyCommand, (ICommand), (card_id_affected, card_id_causing))
BOOST_DESCRIBE_STRUCT(SetBloomifyCountCommand, (ICommand), (card_id, bloomify_count))
BOOST_DESCRIBE_STRUCT(AnimateGlitchedCommand, (ICommand), (CardIdAffected, Glitched))
BOOST_DESCRIBE_STRUCT(AnimateFracturedCommand, (ICommand), (CardIdAffected, Fractured))
BOOST_DESCRIBE_STRUCT(FractureActivationCommand, (ICommand), (CardId))
BOOST_DESCRIBE_STRUCT(PlayAbilityAnimationCommand, (ICommand), (CardId, AbilityName, TriggerName))
BOOST_DESCRIBE_STRUCT(PlayAbilityVFXCommand, (ICommand),
                      (CardId, DestinationSlotId, AbilityName, TriggerName))
BOOST_DESCRIBE_STRUCT(PlayPowerAnimationCommand, (ICommand), (card_id))
REGISTER_ENUM(ScriptedCardEffect, ScriptedCardEffectNil, ScriptedCardEffectScaleUp);
// Effect is an enum, so a new effect also has to be listed in the enum's registration above.
BOOST_DESCRIBE_STRUCT(ScriptedCardEffectCommand, (ICommand), (CardId, Effect))
BOOST_DESCRIBE_STRUCT(SetOnceADayLimitCommand, (ICommand),
                      (card_id, is_limited, met_once_a_day_limit))
REGISTER_RECORD(AnimateAddHealthAbilityCommand);
REGISTER_RECORD(AnimateReduceHandCostAbilityCommand);
REGISTER_RECORD(AnimateApplyDamageAbilityCommand);
REGISTER_RECORD(AnimateChangeOwnerOfCardCommand);
REGISTER_RECORD(AnimateAddBloomifyCommand);
REGISTER_RECORD(SetBloomifyCountCommand);
// CardIdAffected here and card_id_affected elsewhere are both message keys, so the two spellings
// can't be made alike on one side alone.
REGISTER_RECORD(AnimateGlitchedCommand);
REGISTER_RECORD(AnimateFracturedCommand);
REGISTER_RECORD(FractureActivationCommand);
REGISTER_RECORD(PlayAbilityAnimationCommand);
REGISTER_RECORD(PlayAbilityVFXCommand);
REGISTER_RECORD(PlayPowerAnimationCommand);
REGISTER_RECORD(ScriptedCardEffectCommand);
// A new command needs both macros: without its registration the name isn't found, and
// CreateCommand returns an empty command.
REGISTER_RECORD(SetOnceADayLimitCommand);
