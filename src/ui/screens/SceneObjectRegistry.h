#pragma once

#include <string>

#include "engine/scene/Component.h"

/// Lets others find this part of a scene by a name: `GameObjectRegisterService` keeps it.
class SceneObjectRegistry : public Component {
 public:
  void Created() override;

 private:
  std::string _key;

  BOOST_DESCRIBE_CLASS(SceneObjectRegistry, (Component), (), (), (_key))
};
