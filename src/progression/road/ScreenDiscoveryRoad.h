#pragma once

#include <optional>

#include "engine/scene/Component.h"

/// The road of the account's level.
class ScreenDiscoveryRoad : public Component {
 public:
  /// With points, it shows the way from them to those that the player has now.
  void Open(std::optional<uint32_t> previousResearchPoints = {});
  std::optional<uint32_t> PreviousResearchPoints() const { return _previousResearchPoints; }

 private:
  std::optional<uint32_t> _previousResearchPoints;

  BOOST_DESCRIBE_CLASS(ScreenDiscoveryRoad, (Component), (), (), ())
};
