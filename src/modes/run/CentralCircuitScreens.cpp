#include "modes/run/CentralCircuitScreens.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ScreenCentralCircuitSplash);
REGISTER_COMPONENT(ScreenCentralCircuitProgress);
REGISTER_COMPONENT(CentralCircuitPartialClearScreen);
REGISTER_COMPONENT(CentralCircuitFullClearScreen);

void ScreenCentralCircuitSplash::Initialize() {}

void ScreenCentralCircuitProgress::Initialize() {}

void ScreenCentralCircuitProgress::ShowLeaveButton(std::function<void()>) {}

void CentralCircuitPartialClearScreen::Initialize() {}

void CentralCircuitFullClearScreen::Initialize() {}
