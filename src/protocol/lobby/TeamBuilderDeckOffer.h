#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "protocol/Command.h"

/// What a drafted deck is drawn from.
struct TeamBuilderDeckDbRecord {
  int32_t id = 0;
  std::string name;
  std::string description;
  std::vector<int32_t> card_pools;
};

struct OfferTeamBuilderDecksCommand : ICommand {
  std::vector<TeamBuilderDeckDbRecord> decks;
};

/// The player's choice, and the server's word that it is the one.
struct TeamBuilderDeckSelectedCommand : ICommand {
  TeamBuilderDeckDbRecord team_builder_deck_selected;
};
