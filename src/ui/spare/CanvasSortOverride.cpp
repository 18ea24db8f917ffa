/*
 * Switches override sorting on for the `UiRoot` beside it, again every frame.
 */
#include "ui/spare/CanvasSortOverride.h"

#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"

REGISTER_COMPONENT(CanvasSortOverride);

void CanvasSortOverride::Override() {
  if (auto* canvas = Get<UiRoot>()) canvas->SetOverrideSorting(true);
}
