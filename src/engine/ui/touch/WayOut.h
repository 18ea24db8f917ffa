#pragma once

#include "engine/scene/Component.h"

/// A button that only leads out, such as the cross of a screen. Whoever taps several away, one
/// after the other, means each of them.
class WayOut : public Component {
  BOOST_DESCRIBE_CLASS(WayOut, (Component), (), (), ())
};
