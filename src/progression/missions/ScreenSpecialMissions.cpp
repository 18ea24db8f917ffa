#include "progression/missions/ScreenSpecialMissions.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ScreenSpecialMissions);

void ScreenSpecialMissions::Open() {}
