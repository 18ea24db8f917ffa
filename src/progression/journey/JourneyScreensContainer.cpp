#include "progression/journey/JourneyScreensContainer.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(JourneyScreensContainer);

void JourneyScreensContainer::ViewLocation(const JourneyLocation&) {}

void JourneyScreensContainer::SetToIsolatedScreen() {}
