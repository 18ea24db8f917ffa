#pragma once

#include <vector>

#include "core/ServiceLocator.h"
#include "core/scenes/SceneLoader.h"

class SmartRenderer;
class UiRoot;

/// Checks once a frame which of the registered objects are on the screen, or close to it, and shows
/// these alone.
class SmartRenderService : public Component, public IContainerService {
 public:
  void Register(SmartRenderer& renderer);
  void Unregister(SmartRenderer& renderer);
  /// Finds out anew which UI root, and with it which camera, shows this game: after a scene was
  /// loaded. Without one nothing is hidden. Changes to the window and the camera are followed
  /// without this.
  void RecalculateCameraBounds();

  void Initialize() override;
  void Started() override { RecalculateCameraBounds(); }
  void AfterFrame() override;

 private:
  void OnSceneLoaded(const SceneLoader::OnSceneLoaded&) { RecalculateCameraBounds(); }
  /// What is seen of the world, with the padding.
  Box RenderBounds() const;

  /// In pixels, around the screen.
  Vec2 _screenPadding{75, 75};
  std::vector<Ref<SmartRenderer>> _renderers;
  Ref<UiRoot> _root;
  // The world's revisions at the last look: while they stand still, so does everything on the
  // screen.
  uint32_t _seenGeometry = 0, _seenOrder = 0;
};
