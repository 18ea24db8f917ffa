#include "progression/ranks/ScreenRankTiers.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ScreenRankTiers);

void ScreenRankTiers::Open() {}
