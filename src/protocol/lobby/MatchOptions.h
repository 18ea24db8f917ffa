#pragma once

#include "protocol/collection/DeckModel.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/MapOffer.h"
#include "protocol/lobby/ScenarioMetadata.h"
#include "protocol/lobby/TeamBuilderDeckOffer.h"

/// What the server would also say about matches. The client doesn't ask and doesn't listen.

/// An opponent that the computer plays.
struct BotPersonaRecord {
  int32_t BotPersonaId = 0;
  std::string Name;
  std::string Description;
};

struct BotPersonaDatabase {
  std::vector<BotPersonaRecord> BotPersonas;
};

/// All that a match can be made of.
struct MatchGetOptionsRequest : ICommand {};
struct MatchGetOptionsResponse : ICommand {
  GameModeDatabase all_game_modes;
  std::vector<TeamBuilderDeckDbRecord> AllTBDecks;
  std::vector<ScenarioMetadata> scenarioMetadata;
  MapDatabase mapDb;
  ::BotPersonaDatabase BotPersonaDatabase;
};

struct FindingMatchInfoCommand : ICommand {
  int32_t AverageWaitTime = 0;
  ::GameMode GameMode = ::GameMode::None;
  std::vector<uint32_t> ModeColor;
};

struct DeckCategoryDbRecord {
  int32_t id = 0;
  std::string name;
  std::string description;
};

struct DeckDatabase {
  std::vector<DeckModel> decks;
  std::vector<DeckCategoryDbRecord> categories;
};

struct OfferDecksCommand : ICommand {
  DeckDatabase Database;
};
struct DecksSelectedCommand : ICommand {
  std::vector<DeckModel> decks_selected;
};
