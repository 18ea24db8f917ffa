#pragma once

#include "protocol/collection/DeckModel.h"

struct DecksUpdated {};
struct DeckSelected {
  bool HasFailed = false;  ///< the player's choice: it is again the one before
};
struct DeckCreated {
  DeckModel Deck;
};
/// One of the player's decks was changed.
struct DeckUpdated {
  DeckModel Deck;
};
struct DeckDeleted {};
/// The server has looked at a deck; `IsValid` tells what it found.
struct DeckValidated {
  DeckModel Deck;
};
/// Before a match the player chose to mend the deck.
struct DeckValidationFailed {};
