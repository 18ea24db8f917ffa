#pragma once

#include <vector>

#include "protocol/Command.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/match/PlayerId.h"

/// What the server tells a player who is dragging a card: where it can go and what it would do
/// there.

struct SendPlayableCardSlotsCommand : ICommand {
  std::vector<int32_t> card_slot_ids;
  PlayerId player_id = PlayerId::P0;
  CardDbRecord SourceCard;
};

struct ClearPlayableCardSlotsCommand : ICommand {};

/// The slots that the card would aim at: one, or a row or column of them.
struct SendTargetedLocationCardSlotCommand : ICommand {
  bool show_singular_slot = false;
  bool target_row = false;
  bool target_column = false;
  std::vector<int32_t> card_slot_ids;
  PlayerId player_id = PlayerId::P0;
};

enum class SlotEffectPreview : int32_t { NoEffect, PositiveEffect, NegativeEffect };

struct CardSlotEffectInfo {
  int32_t slot_id = 0;
  SlotEffectPreview slot_effect_preview = SlotEffectPreview::NoEffect;
};

struct CardSlotAffectedIds {
  int32_t slot_id = 0;  ///< where the card would be dropped
  std::vector<CardSlotEffectInfo> affected_slots;
};

struct SendAffectedCardSlotsForAllSlotsCommand : ICommand {
  std::vector<CardSlotAffectedIds> affected_slot_map;
};
