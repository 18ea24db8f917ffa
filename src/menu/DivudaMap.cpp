/*
 * Registers the DivudaMap component, which the main menu requests among its screens.
 */
#include "menu/DivudaMap.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(DivudaMap);
