#pragma once

#include <cstdint>
#include <vector>

#include "data/DeckModel.h"
#include "net/Command.h"

/// The deck that is being built has changed.
struct UpdateEditableDeckUI : ICommand {
  ::DeckModel DeckModel;
};

// Nobody sends these.
struct PopulateOrInstantiateDeckList : ICommand {
  std::vector<DeckModel> decks;
  uint32_t currentDeckId = 0;
};
struct DestroyDeck : ICommand {
  uint32_t deck_id = 0;
};
