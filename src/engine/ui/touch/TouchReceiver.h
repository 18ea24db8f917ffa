#pragma once

#include "engine/scene/Component.h"

/// Lets a UI root take touches that is not the outermost one.
class TouchReceiver : public Component {
  BOOST_DESCRIBE_CLASS(TouchReceiver, (Component), (), (), ())
};
