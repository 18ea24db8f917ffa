#pragma once

#include "engine/scene/Component.h"

/// Friends, requests and the latest opponents.
class ScreenContactsList : public Component {
 public:
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(ScreenContactsList, (Component), (), (), ())
};
