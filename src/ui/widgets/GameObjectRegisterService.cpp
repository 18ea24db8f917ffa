/*
 * Finds components by a key; an unknown one gives null.
 */
#include "ui/widgets/GameObjectRegisterService.h"

void GameObjectRegisterService::RegisterObject(std::string key, Component& component) {
  // The first under a key keeps it until it is unregistered: `try_emplace` leaves an existing
  // entry alone.
  Register.try_emplace(std::move(key), component);
}

void GameObjectRegisterService::UnregisterObject(std::string_view key) {
  const auto found = Register.find(key);
  if (found != Register.end()) Register.erase(found);
}

Component* GameObjectRegisterService::GetObject(std::string_view key) const {
  const auto found = Register.find(key);
  return found == Register.end() ? nullptr : found->second.Get();
}
