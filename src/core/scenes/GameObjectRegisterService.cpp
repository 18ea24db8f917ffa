/*
 * Maps keys to component references; a lookup gives null once the component is gone, even if
 * nobody unregistered it.
 */
#include "core/scenes/GameObjectRegisterService.h"

bool GameObjectRegisterService::RegisterObject(std::string key, Component& component) {
  // A new key gets an empty entry, which counts as free like a dead one.
  Ref<Component>& known = Register[std::move(key)];
  if (known) return false;
  known = component;
  return true;
}

void GameObjectRegisterService::UnregisterObject(std::string_view key) {
  const auto found = Register.find(key);
  if (found != Register.end()) Register.erase(found);
}

Component* GameObjectRegisterService::GetObject(std::string_view key) const {
  const auto found = Register.find(key);
  return found == Register.end() ? nullptr : found->second.Get();
}
