#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

/// The arcade with its machines.
class ByteZoneScreen : public Component {
 public:
  void Open();
  bool IsOpen() const { return GetObject().IsActive(); }

 private:
  BOOST_DESCRIBE_CLASS(ByteZoneScreen, (Component), (), (), ())
};
