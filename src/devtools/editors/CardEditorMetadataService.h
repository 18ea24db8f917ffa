#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/ServiceLocator.h"
#include "protocol/devtools/CardMetadata.h"

/// What the server says can be edited of one card: its fields, its abilities, and what new ones
/// begin with. It holds the card that was last answered for.
class CardEditorMetadataService : public Component, public IContainerService {
 public:
  /// Without an answer all stays as it is, and the action doesn't run.
  void RequestCardData(int32_t cardTemplateId, Component& asker, std::function<void()> onAnswer);

  // They throw for a type that the server hasn't named.
  std::vector<FieldMetadata> GetDefaultAbilityCopy(const std::string& abilityType) const {
    return defaultAbilities.at(abilityType);
  }
  std::vector<FieldMetadata> GetDefaultObjectCopy(const std::string& objectType) const {
    return defaultObjects.at(objectType);
  }

  std::vector<FieldMetadata> fieldMetadata;
  std::vector<AbilityMetadata> abilityMetadata;
  std::map<std::string, std::vector<FieldMetadata>> defaultObjects, defaultAbilities;

 private:
  Task Fetch(int32_t cardTemplateId, Ref<Component> asker, std::function<void()> onAnswer);
};
