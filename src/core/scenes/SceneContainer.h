#pragma once

#include "engine/scene/Component.h"

/// Marks the root of a loaded scene: what is below it goes with the scene.
class SceneContainer : public Component {
  BOOST_DESCRIBE_CLASS(SceneContainer, (Component), (), (), ())
};

/// For a scene that isn't ready as soon as it stands: the loading screen stays until it is.
class ISceneController {
 public:
  virtual ~ISceneController() = default;
  virtual bool IsReady() const = 0;
};
