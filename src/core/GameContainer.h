#pragma once

#include "core/scenes/SceneLoader.h"

class Camera;
class UiRoot;

/// The game itself, as an object that outlives all scenes: its services are components of this
/// object, and the loaded scene stands below it. What it draws itself, such as the loading screens,
/// is seen by the camera of the scene that is loaded.
class GameContainer : public Component {
 public:
  void Created() override;

  /// Null without a UI root.
  ::Camera* Camera() const;

 private:
  void OnSceneLoaded(const SceneLoader::OnSceneLoaded& event);

  Ref<UiRoot> _canvas = MayBeMissing;

  BOOST_DESCRIBE_CLASS(GameContainer, (Component), (), (), (_canvas))
};
