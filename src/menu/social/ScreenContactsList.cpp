#include "menu/social/ScreenContactsList.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ScreenContactsList);

void ScreenContactsList::Open() {}
