#pragma once

#include "protocol/collection/CardKinds.h"
#include "protocol/collection/PlayerCardData.h"

class Component;

/// The catalogue and the player's cards have been replaced.
struct PlayerCardsUpated {};

/// The player has activated a card.
struct CardPurchased {
  uint32_t CardId = 0;
  bool ShowCardActivation = true;
};

struct CardPurchasedError {
  uint32_t CardId = 0;
};

/// A card has reached a level.
struct CardLeveled {
  uint32_t CardId = 0;
  uint32_t Level = 0;
  uint32_t NewBytes = 0;  ///< what is left of them
  ::CardUnlocks CardUnlocks;
};

/// The player has more bytes of a card.
struct CardBytesUpdated {
  uint32_t CardId = 0;
  uint32_t TotalBytes = 0;
};
/// A reward has brought this many more of them. Whoever shows the card counts them at once, before
/// the player's cards are read again. Does nothing for card 0.
void TellCardBytes(const Component& teller, int32_t cardId, int32_t more);

/// The player's level in a class of cards has risen, which its pro celebrates.
struct CardClassLeveled {
  ::CardClass CardClass = CardClassNil;
  uint32_t LevelBefore = 0;
  uint32_t Level = 0;
};
