/*
 * Looks three times a second whether the rect's position, a single point and not its whole area,
 * lies in the given part of the camera's view. Box {0.2, 0.2, 0.6, 0.6} reaches to 0.8.
 */
#include "ui/spare/OnVisibleInViewport.h"

#include "core/GameContainer.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"

REGISTER_COMPONENT(OnVisibleInViewport);

Task OnVisibleInViewport::RunTask(Box inViewportTarget, std::function<void()> inOnVisible) {
  const auto* game = FindAbove<GameContainer>();
  if (!game) {
    LogWarning("Couldn't find GameContainer in hierarchy");
    co_return;
  }
  const Ref<Camera> camera = game->Find<Camera>();
  if (!camera) {
    LogWarning("Couldn't find Camera in hierarchy");
    co_return;
  }
  SetEnabled(true);
  while (IsEnabled()) {
    co_await Pause(0.33);
    // Either may have changed during the pause.
    if (!IsEnabled() || !camera) co_return;
    if (!inViewportTarget.Contains(camera->WorldToViewport(GetRect().WorldPosition()))) continue;
    // Comes before the call, so the callback finds the watch over.
    SetEnabled(false);
    inOnVisible();
  }
}
