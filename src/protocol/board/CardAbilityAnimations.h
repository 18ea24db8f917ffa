#pragma once

#include <cstdint>
#include <string>

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"

/// What abilities do to cards in a match. The server sends the outcome: nobody has to compute it. A
/// card id of -1 means that there is none.

struct AnimateAddHealthAbilityCommand : ICommand {
  int32_t card_id_affected = 0;
  int32_t card_affected_new_health = 0;
  int32_t card_id_causing = 0;
  bool IsBlooming = false;
};

struct AnimateReduceHandCostAbilityCommand : ICommand {
  int32_t card_id_affected = 0;
  int32_t card_affected_new_cost = 0;
  int32_t card_id_causing = 0;
};

struct AnimateApplyDamageAbilityCommand : ICommand {
  int32_t card_id_affected = 0;
  int32_t card_affected_new_health = 0;
  int32_t card_id_causing = 0;
};

struct AnimateChangeOwnerOfCardCommand : ICommand {
  int32_t card_id_affected = 0;
  PlayerId prev_owner = PlayerId::P0;
  PlayerId new_owner = PlayerId::P0;
};

struct AnimateAddBloomifyCommand : ICommand {
  int32_t card_id_affected = 0;
  int32_t card_id_causing = 0;
};

struct SetBloomifyCountCommand : ICommand {
  int32_t card_id = 0;
  int32_t bloomify_count = 0;
};

struct AnimateGlitchedCommand : ICommand {
  int32_t CardIdAffected = 0;
  bool Glitched = false;
};

struct AnimateFracturedCommand : ICommand {
  int32_t CardIdAffected = 0;
  bool Fractured = false;
};

/// A fractured card activates.
struct FractureActivationCommand : ICommand {
  int32_t CardId = 0;
};

/// The card's own movement for an ability and for what set it off.
struct PlayAbilityAnimationCommand : ICommand {
  int32_t CardId = 0;
  std::string AbilityName;
  std::string TriggerName;
};

/// An effect that travels from the card to a slot.
struct PlayAbilityVFXCommand : ICommand {
  int32_t CardId = 0;
  int32_t DestinationSlotId = 0;
  std::string AbilityName;
  std::string TriggerName;
};

struct PlayPowerAnimationCommand : ICommand {
  int32_t card_id = 0;
};

enum class ScriptedCardEffect : int32_t {
  ScriptedCardEffectNil,
  ScriptedCardEffectScaleUp,  ///< it grows and shrinks, on and on
};
using enum ScriptedCardEffect;

struct ScriptedCardEffectCommand : ICommand {
  int32_t CardId = 0;
  ScriptedCardEffect Effect = ScriptedCardEffectNil;
};

/// Whether the card works only once a day, and whether it has.
struct SetOnceADayLimitCommand : ICommand {
  int32_t card_id = 0;
  bool is_limited = false;
  bool met_once_a_day_limit = false;
};
