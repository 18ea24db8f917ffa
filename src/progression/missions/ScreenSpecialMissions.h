#pragma once

#include "engine/scene/Component.h"

/// The missions of the event that is on.
class ScreenSpecialMissions : public Component {
 public:
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(ScreenSpecialMissions, (Component), (), (), ())
};
