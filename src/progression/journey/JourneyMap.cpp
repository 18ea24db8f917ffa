#include "progression/journey/JourneyMap.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(JourneyMap);
