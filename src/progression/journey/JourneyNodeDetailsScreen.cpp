#include "progression/journey/JourneyNodeDetailsScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(JourneyNodeDetailsScreen);

void JourneyNodeDetailsScreen::Init(int32_t, bool) {}

void JourneyNodeDetailsScreen::SetOnClose(std::function<void()>) {}

void JourneyNodeDetailsScreen::Open() {}
