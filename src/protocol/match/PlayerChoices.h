#pragma once

#include <optional>
#include <vector>

#include "protocol/Command.h"
#include "protocol/board/CardPlaces.h"

/// What the player may do right now.

/// The player has to choose one of these slots.
struct SetCardSlotsSelectableCommand : ICommand {
  std::optional<std::vector<CardSlotData>> card_slots_data;  ///< none: the choice is over
};

struct SetCardPlayableState {
  int32_t card_id = 0;
  bool value = false;
};

struct SetCardsPlayableCommand : ICommand {
  std::vector<SetCardPlayableState> cards;
};

struct SetCardIsDraggableCommand : ICommand {
  std::vector<int32_t> card_ids;
  bool value = false;
};

struct SetCardIsSelectableCommand : ICommand {
  int32_t card_id = 0;
  bool value = false;
};
