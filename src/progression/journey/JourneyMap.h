#pragma once

#include "engine/scene/Component.h"

/// The map of the journey, with its districts.
class JourneyMap : public Component {
  BOOST_DESCRIBE_CLASS(JourneyMap, (Component), (), (), ())
};
