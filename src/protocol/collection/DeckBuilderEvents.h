#pragma once

#include <cstdint>
#include <vector>

#include "protocol/Command.h"
#include "protocol/collection/DeckModel.h"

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
