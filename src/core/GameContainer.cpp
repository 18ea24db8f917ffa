/*
 * On each loaded scene, hands the container's canvas over to the camera of the new scene's UI
 * root, unless its present camera will stay.
 */
#include "core/GameContainer.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"

REGISTER_COMPONENT(GameContainer);

void GameContainer::Created() {
  Listen(&GameContainer::OnSceneLoaded);
}

Camera* GameContainer::Camera() const {
  return _canvas ? _canvas->GetCamera() : nullptr;
}

void GameContainer::OnSceneLoaded(const SceneLoader::OnSceneLoaded& event) {
  if (!event.NewSceneRoot) return;
  if (_canvas) {
    const ::Camera* camera = Camera();
    // When there is an old scene, a camera that stands outside it doesn't go with it and is kept.
    const bool isGoing =
        !event.OldSceneRoot || !camera || camera->GetObject().IsBelow(*event.OldSceneRoot);
    const auto* newRoot = event.NewSceneRoot->Find<UiRoot>();
    if (isGoing && newRoot && newRoot->GetCamera()) _canvas->SetCamera(*newRoot->GetCamera());
  }
}
