/*
 * Makes the two touch components known to the component registry.
 */
#include "engine/ui/TouchArea.h"

#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "engine/ui/TouchReceiver.h"

REGISTER_COMPONENT(TouchArea);
REGISTER_COMPONENT(TouchReceiver);
