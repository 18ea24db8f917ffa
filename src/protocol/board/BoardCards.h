#pragma once

#include "protocol/Command.h"
#include "protocol/board/CardData.h"

/// How the server lays out the match: the places for cards, and the cards that come, change and go.

/// A place on the board or in a hand, deck or draft. It is made when there is none with this id.
struct PopulateOrInstantiateCardSlotCommand : ICommand {
  CardSlotData card_slot_data;
};

/// A new card, in its slot.
struct InstantiateCardCommand : ICommand {
  CardData card_data;
};

struct UpdateCardCommand : ICommand {
  CardData card_data;
};

struct DestroyCardCommand : ICommand {
  int32_t card_id = 0;
};

enum class RemoveCardReason : int32_t {
  None,
  Power,
  Erase,
  Transform,
  Eject,
  Reset,
  DeckBuilding,  ///< it goes unseen
};

struct RemoveCardCommand : ICommand {
  int32_t card_id = 0;
  RemoveCardReason RemoveReason = RemoveCardReason::None;
};

struct SetCardVisibilityCommand : ICommand {
  int32_t CardEntityId = 0;
  bool Visible = false;
};
