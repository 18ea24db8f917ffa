/*
 * Registers the screen's component; Init and Open have empty bodies.
 */
#include "menu/profile/ScreenSelectPlayerCardTheme.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ScreenSelectPlayerCardTheme);

void ScreenSelectPlayerCardTheme::Init() {}

void ScreenSelectPlayerCardTheme::Open() {}
