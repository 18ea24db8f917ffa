#pragma once

#include "protocol/board/CardPlaces.h"
#include "protocol/collection/CardCosmeticDbRecord.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/match/PlayerId.h"

/// What the local player may do with a card.
struct CardInteractionState {
  bool IsDraggable = false;
  bool IsSelectable = false;
  bool IsPlayable = false;
};

/// A card in a match.
struct CardData {
  int32_t id = 0;  ///< of this one, in this match
  CardDbRecord card_db_record;
  CardSlotData card_slot;
  PlayerId owner_id = PlayerId::P0;
  // 0: not yet set. See the getters.
  int32_t current_health = 0;
  int32_t current_cost = 0;
  CardInteractionState InteractionState;
  bool is_limited = false;  ///< works once a day
  bool is_glitched = false;
  bool is_fractured = false;
  bool is_being_destroyed = false;
  bool has_been_triggered = false;  ///< what works once a day has
  int32_t bloomify_count = 0;
  int32_t draft_pair = 0;
  CardDbRecord temp_card_db_record;
  CardCosmeticDbRecord Cosmetic;
  int32_t CardFXLevel = 0;

  /// Its face is unknown to this player.
  bool IsHidden() const { return card_db_record.card_template_id == CardDbRecord::kHiddenId; }
  // What isn't set yet is taken from the catalogue's record, and kept.
  int32_t GetCurrentCoinCost();
  int32_t GetCurrentHealth();
  std::string ToString() const;
};
