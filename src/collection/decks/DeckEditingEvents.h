#pragma once

#include <cstdint>

#include "protocol/collection/DeckModel.h"

// What the screens on which a deck is edited tell each other. None of it goes to the server.

/// The player wants this card in the deck that is being built.
struct AddToDeck {
  int32_t CardTemplateId = 0;
};

struct RemoveFromDeck {
  int32_t CardTemplateId = 0;
};

/// The deck's cards have changed and were sent off: whatever was open to change them closes.
struct DeckCardsModified {};

/// In this deck alone, a card is to wear this skin.
struct EquipDeckCosmetic {
  DeckCosmetic Cosmetic;
};

/// The card is to wear in this deck what it wears everywhere.
struct UnequipDeckCosmetic {
  int32_t CardId = 0;
};

/// The player has left a card's wardrobe, in which it now wears this.
struct WardrobeCosmeticChangedEvent {
  ::DeckCosmetic DeckCosmetic;
};
