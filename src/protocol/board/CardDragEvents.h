#pragma once

#include <cstdint>

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"

/// The player drags a card.
struct CardDragBeginCommand : ICommand {
  int32_t card_id = 0;
  PlayerId owner_id = PlayerId::P0;
};
struct CardDragEndCommand : ICommand {
  int32_t card_id = 0;
  PlayerId owner_id = PlayerId::P0;
  bool wasCanceled = false;  ///< it was let go outside the slots
};
/// It was dropped where the tutorial advises against it.
struct CardDragDiscouragedCommand {};

/// The coin counter lights the coins that the dragged card would cost.
struct SetCoinSlotGlow : ICommand {
  int32_t numCoins = 0;
};
struct ResetCoinSlotGlow : ICommand {};
