#pragma once

#include <cstdint>

#include "protocol/Command.h"

/// What the player does in a match. Nobody waits for an answer: the server shows what came of it
/// with commands of its own.

/// Belongs to a turn; one that arrives too late doesn't count.
///
///     SelectSlotCommand{{.TurnIndex = turn}, slotId}
struct TurnIndexedCommand : ICommand {
  int32_t TurnIndex = 0;
};

/// How a played card looks on its way.
enum class AbilityFlavor : int32_t {
  FlavorNone,
  FlavorEnergy,
  FlavorMoxie,
  FlavorFloral,
  FlavorDuvo,
  FlavorCosmic,
  FlavorMagic,
  FlavorCyber,
  FlavorDistortion,
};

/// Plays a card into a slot. The server sends it as well, when a card moves.
struct MoveCardCommand : TurnIndexedCommand {
  int32_t card_id = 0;
  int32_t slot_id = 0;
  int32_t origin_slot_id = 0;  ///< known only when the server moves the card
  AbilityFlavor Flavor = AbilityFlavor::FlavorNone;
};

/// The player has let go of a card outside the slots.
struct CardDragCanceledCommand : TurnIndexedCommand {
  int32_t card_id = 0;
};

// The help that a dragged card gives: asked for in this order when the drag begins.
struct GetTargetedLocationCardSlotsCommand : TurnIndexedCommand {
  int32_t card_id = 0;
};
struct GetPlayableCardSlotsCommand : TurnIndexedCommand {
  int32_t card_id = 0;
};
struct GetAffectedCardSlotsCommand : TurnIndexedCommand {
  int32_t card_id = 0;
};

/// Answers the question for a slot.
struct SelectSlotCommand : TurnIndexedCommand {
  static constexpr int32_t kCanceled = -1;

  int32_t slot_id = 0;
};

struct SelectCardCommand : ICommand {
  int32_t card_id = 0;
};

struct PassTurnCommand : ICommand {
  int32_t TurnIndex = 0;
};
