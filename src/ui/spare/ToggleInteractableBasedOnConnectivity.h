#pragma once

#include "engine/scene/Object.h"

/// Pales a part of a screen, and makes it inert, while there is no connection.
class ToggleInteractableBasedOnConnectivity : public Component {
 public:
  void UpdateState(bool inisConnected);

 private:
  BOOST_DESCRIBE_CLASS(ToggleInteractableBasedOnConnectivity, (Component), (UpdateState), (), ())
};
