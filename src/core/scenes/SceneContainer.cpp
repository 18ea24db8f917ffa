/*
 * Registers SceneContainer as a component; it has no behaviour itself.
 */
#include "core/scenes/SceneContainer.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(SceneContainer);
