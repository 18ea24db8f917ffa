#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/lobby/ScenarioMetadata.h"

/// Scenarios are prepared matches: two pros with their decks on a map. Developers edit them.

struct ScenarioPlayerData {
  int32_t ProfessionalID = 0;
  int32_t DeckID = 0;
  int32_t DeckCategoryID = 0;  ///< any deck of this kind; 0: none
};

struct ScenarioData {
  int32_t Id = 0;  ///< 0: the server doesn't have it yet
  bool Active = false;
  std::string Name;
  std::string Description;
  int32_t MapId = 0;
  bool MirrorMatch = false;
  std::vector<ScenarioPlayerData> PlayerData = std::vector<ScenarioPlayerData>(2);
};

/// Something that a scenario can be made of.
struct ScenarioOption {
  int32_t Id = 0;
  std::string Name;
};
using ScenarioOptionProfessional = ScenarioOption;
using ScenarioOptionDeck = ScenarioOption;
using ScenarioOptionDeckCategory = ScenarioOption;
using ScenarioOptionMap = ScenarioOption;

struct GetAllScenarioMetadataRequest : ICommand {
  bool IncludeInactive = false;
};
struct GetAllScenarioMetadataResponse : IImmediateCommand {
  std::optional<std::vector<ScenarioMetadata>> AllMetadata;
};

struct GetScenarioOptionsRequest : ICommand {};
struct GetScenarioOptionsResponse : IImmediateCommand {
  std::vector<ScenarioOptionProfessional> Professionals;
  std::vector<ScenarioOptionDeck> Decks;
  std::vector<ScenarioOptionDeckCategory> DeckCategories;
  std::vector<ScenarioOptionMap> Maps;
};

struct GetScenarioDataRequest : ICommand {
  int32_t ScenarioID = 0;
};
struct GetScenarioDataResponse : IImmediateCommand {
  ::ScenarioData ScenarioData;
};

struct SaveScenarioDataRequest : ICommand {
  ::ScenarioData ScenarioData;
};
struct SaveScenarioDataResponse : IImmediateCommand {
  std::string Error;
  ::ScenarioData ScenarioData;  ///< as it is stored
};

struct DeleteScenarioRequest : ICommand {
  int32_t ScenarioID = 0;
};
struct DeleteScenarioResponse : IImmediateCommand {
  std::string Error;
};
