#pragma once

#include <map>
#include <string>
#include <string_view>

#include "core/ServiceLocator.h"

/// Parts of the loaded scene by name, for those who can't know where they are: "SuperMeterPlayer".
/// Each scene begins with none.
class GameObjectRegisterService : public Component, public IContainerService {
 public:
  /// The first one under a key stays as long as it lives: false for any other.
  bool RegisterObject(std::string key, Component& component);
  void UnregisterObject(std::string_view key);
  void UnloadAll() { Register.clear(); }
  /// Null when there is none.
  Component* GetObject(std::string_view key) const;
  using Component::GetObject;

 private:
  std::map<std::string, Ref<Component>, std::less<>> Register;
};
