#pragma once

#include "engine/scene/Component.h"

/// The arcade with its machines.
class ByteZoneScreen : public Component {
 public:
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(ByteZoneScreen, (Component), (), (), ())
};
