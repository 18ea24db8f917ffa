/*
 * Registers the component that reports a change of size and the one that passes it on.
 */
#include "ui/kit/followers/RectTransformDimensionMonitor.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(RectTransformOnDimensionsChangedCallback);
REGISTER_COMPONENT(RectTransformDimensionMonitor);
