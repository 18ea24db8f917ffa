#include "engine/ui/touch/TouchArea.h"

#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "engine/ui/touch/TouchReceiver.h"
#include "engine/ui/touch/WayOut.h"

REGISTER_COMPONENT(TouchArea);
REGISTER_COMPONENT(TouchReceiver);
REGISTER_COMPONENT(WayOut);
