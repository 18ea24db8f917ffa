#pragma once

#include "engine/scene/Component.h"

/// Marks the root of a loaded scene: what is below it goes with the scene.
class SceneContainer : public Component {
  BOOST_DESCRIBE_CLASS(SceneContainer, (Component), (), (), ())
};
