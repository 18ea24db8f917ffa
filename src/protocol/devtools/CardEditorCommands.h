#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/devtools/CardMetadata.h"

/// Developers edit cards in the running game.

struct GetCardMetaDataRequest : ICommand {
  int32_t CardId = 0;
};
struct GetCardMetaDataResponse : ICommand {
  std::vector<FieldMetadata> CardMetadata;
  std::vector<::AbilityMetadata> AbilityMetadata;
  // What new ones begin with, by type.
  std::map<std::string, std::vector<FieldMetadata>> DefaultObjects;
  std::map<std::string, std::vector<FieldMetadata>> DefaultAbilities;
};

/// Saves an edited card.
struct AddOrUpdateCardRequest : ICommand {
  std::vector<FieldMetadata> CardMetadata;
  std::vector<::AbilityMetadata> AbilityMetadata;
};
struct AddOrUpdateCardResponse : ICommand {
  bool Success = false;
  ::CardDbRecord CardDbRecord;
  std::string Err;
};
