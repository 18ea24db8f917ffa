/*
 * Registers the map component, which has no fields or behaviour of its own.
 */
#include "progression/journey/DivudaMap.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(DivudaMap);
