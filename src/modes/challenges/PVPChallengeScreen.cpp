#include "modes/challenges/PVPChallengeScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(PVPChallengeScreen);

void PVPChallengeScreen::Init(uint32_t) {}

void PVPChallengeScreen::Open() {}
