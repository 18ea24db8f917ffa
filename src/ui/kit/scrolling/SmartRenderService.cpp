/*
 * Hides and shows the registered renderers by comparing their corners with the padded view of the
 * UI root. AfterFrame does this work only when the world's revisions have changed or a renderer
 * was added since the last look. Without a root the service turns itself off, until a loaded scene
 * makes it search again.
 */
#include "ui/kit/scrolling/SmartRenderService.h"

#include "core/GameEventDispatcher.h"
#include "engine/scene/World.h"
#include "engine/ui/Camera.h"
#include "engine/ui/UiRoot.h"
#include "ui/kit/scrolling/SmartRenderer.h"

void SmartRenderService::Initialize() {
  Listen(&SmartRenderService::OnSceneLoaded);
}

void SmartRenderService::Register(SmartRenderer& renderer) {
  _renderers.emplace_back(renderer);
  // Forgets the seen revision, so that the next AfterFrame also looks at the newcomer when nothing
  // has moved.
  _seenGeometry = 0;
}

void SmartRenderService::Unregister(SmartRenderer& renderer) {
  const auto found = std::ranges::find(_renderers, Ref(renderer));
  if (found != _renderers.end()) _renderers.erase(found);
}

void SmartRenderService::RecalculateCameraBounds() {
  _root = GetObject().Find<UiRoot>(Search::All);
  SetEnabled(bool(_root));
}

Box SmartRenderService::RenderBounds() const {
  const View view = ViewOf(_root->GetRect());
  // The padding is applied in pixels, before the conversion, so that its width on the screen
  // doesn't depend on the camera's scale.
  const Vec2 low = view.ScreenToWorld(view.pixels.Position() - _screenPadding).Flat();
  const Vec2 high =
      view.ScreenToWorld(view.pixels.Position() + view.pixels.Size() + _screenPadding).Flat();
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void SmartRenderService::AfterFrame() {
  if (!_root) return RecalculateCameraBounds();
  World& world = GetWorld();
  if (_seenGeometry == world.GeometryRevision() && _seenOrder == world.OrderRevision()) return;
  // Stored before the loop: a Register from within it resets the value, which brings another look
  // in the next frame.
  _seenGeometry = world.GeometryRevision();
  _seenOrder = world.OrderRevision();

  const Box bounds = RenderBounds();
  // By index: what is shown for the first time may register more.
  for (size_t i = 0; i < _renderers.size(); ++i) {
    SmartRenderer* renderer = _renderers[i].Get();
    if (!renderer || !renderer->GetObject().IsActiveInHierarchy()) continue;
    const std::array<Vec3, 4> corners = renderer->GetRect().WorldCorners();
    const Vec3 low = corners[0], high = corners[2];
    renderer->SetRenderEnabled(high.x >= bounds.x && high.y >= bounds.y &&
                               low.x <= bounds.Right() && low.y <= bounds.Top());
  }
  // Only after the loop, since erasing shifts the indices.
  std::erase_if(_renderers, [](const Ref<SmartRenderer>& renderer) { return !renderer; });
}
