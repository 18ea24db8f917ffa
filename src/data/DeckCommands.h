/*
 * A question that names a deck by player, id and type, and the answer that carries it.
 */
#pragma once

#include "data/DeckModel.h"
#include "net/Command.h"

/// One deck of any player.
struct GetDeckRequest : ICommand {
  uint32_t PlayerId = 0;
  uint32_t DeckId = 0;
  ::DeckType DeckType = ::DeckType::Default;
};
struct GetDeckResponse : IImmediateCommand {
  DeckModel Deck;
};
