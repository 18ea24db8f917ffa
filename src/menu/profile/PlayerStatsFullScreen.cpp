#include "menu/profile/PlayerStatsFullScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(PlayerStatsFullScreen);

void PlayerStatsFullScreen::Init(const PlayerInfoAndStats&) {}

void PlayerStatsFullScreen::Open() {}
