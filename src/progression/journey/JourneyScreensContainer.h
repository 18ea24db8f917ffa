#pragma once

#include "engine/scene/Component.h"
#include "protocol/progression/Journey.h"

/// Leads through a district of the journey and its places.
class JourneyScreensContainer : public Component {
 public:
  void ViewLocation(const JourneyLocation& location);
  void SetToIsolatedScreen();

 private:
  BOOST_DESCRIBE_CLASS(JourneyScreensContainer, (Component), (), (), ())
};
