#pragma once

#include "engine/scene/Component.h"

/// A button that spends what the player has. Its price wants to be read, and whoever taps on and
/// on, wherever that is, buys nothing that has come up meanwhile.
class Spends : public Component {
  BOOST_DESCRIBE_CLASS(Spends, (Component), (), (), ())
};
