#include "modes/bytezone/ByteZoneScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ByteZoneScreen);

void ByteZoneScreen::Open() {}
