#pragma once

#include "engine/scene/Component.h"

/// The texts on its node and below stay as they are written, in every language: for what only
/// developers read, whose words happen to be those of labels.
class Untranslated : public Component {
  BOOST_DESCRIBE_CLASS(Untranslated, (Component), (), (), ())
};
