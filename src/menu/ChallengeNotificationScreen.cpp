/*
 * Registers the component type that the main menu requests for challenges.
 */
#include "menu/ChallengeNotificationScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ChallengeNotificationScreen);
