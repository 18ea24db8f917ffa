#include "progression/missions/MissionHubScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(MissionHubScreen);

void MissionHubScreen::Open() {}

void MissionHubScreen::GoToTab(Tab) {}
