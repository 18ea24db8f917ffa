/*
 * Registers this component under `_key` when it is created; if the service refuses the key, that
 * is logged and nothing else happens.
 */
#include "ui/screens/SceneObjectRegistry.h"

#include "core/scenes/GameObjectRegisterService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(SceneObjectRegistry);

void SceneObjectRegistry::Created() {
  if (!GetService<GameObjectRegisterService>()->RegisterObject(_key, *this)) {
    LogError("{}: another part of the scene is registered as {}", GetObject().Name(), _key);
  }
}
