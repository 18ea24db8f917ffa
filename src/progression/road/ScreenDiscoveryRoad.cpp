#include "progression/road/ScreenDiscoveryRoad.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ScreenDiscoveryRoad);

void ScreenDiscoveryRoad::Open(std::optional<uint32_t> previousResearchPoints) {
  _previousResearchPoints = previousResearchPoints;
}
