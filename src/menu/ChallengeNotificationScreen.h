#pragma once

#include "engine/scene/Component.h"

/// Where the menu tells of other players' challenges, above all of its pages.
class ChallengeNotificationScreen : public Component {
  BOOST_DESCRIBE_CLASS(ChallengeNotificationScreen, (Component), (), (), ())
};
