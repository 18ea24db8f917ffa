#pragma once

#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/board/CardPlaces.h"

/// What the board itself shows: the energizing at the end of a round, with its roll for each track,
/// and what happens to single slots.

enum class AnimBoard : int32_t {
  AnimBoardStartEnergizing,
  AnimBoardStopEnergizing,
  AnimBoardShowRoll,
  AnimBoardEndShowRoll,
};
using enum AnimBoard;

struct PlayBoardAnimationCommand : ICommand {
  AnimBoard animation = AnimBoardStartEnergizing;
};

/// The roll of one track, in percent.
struct PlayProbabilityAnimationCommand : ICommand {
  int32_t track_id = 0;
  int32_t probability = 0;
  bool is_anim_skipped = false;
};
struct PlayProbabilityAnimationCommandV2 : ICommand {
  int32_t track_id = 0;
  int32_t probability = 0;
  bool is_anim_skipped = false;
  TrackLevelType ActivationTrackLevel = TrackLevelBasement;  ///< the row that activates
};

enum class AnimCardSlot : int32_t {
  AnimCardSlotEnergizeOn,
  AnimCardSlotEnergizeOff,
  AnimCardSlotEnergizeSuspended,
  AnimCardSlotShowRoll,
  AnimCardSlotShowRollMiss,
};
using enum AnimCardSlot;

struct PlayCardSlotAnimationCommand : ICommand {
  CardSlotData card_slot;
  AnimCardSlot animation = AnimCardSlotEnergizeOn;
};
/// The same for several slots at once.
struct PlayCardSlotAnimationCommandV2 : ICommand {
  std::vector<CardSlotData> card_slots;
  AnimCardSlot animation = AnimCardSlotEnergizeOn;
};

/// What coins do to a slot.
enum class FinancialAnimationType : int32_t {
  Frozen,
  Target,
  Bounds,   ///< the slot stays as it looks
  Default,  ///< neither frozen nor a target
};

struct FinancialAnimationInfo {
  CardSlotData card_slot;
  FinancialAnimationType animation_type = FinancialAnimationType::Frozen;
  float animation_duration = 0;
};

struct PlayCardSlotFinancialEffectCommand : ICommand {
  std::vector<FinancialAnimationInfo> card_slot_effects;
};

/// A few words over a slot.
struct SlotNotificationCommand : ICommand {
  std::string message;
  int32_t slot_id = 0;
};
