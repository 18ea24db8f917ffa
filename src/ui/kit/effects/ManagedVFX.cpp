/*
 * Counts the lifetime down and destroys the object when it runs out; one that starts at 0 or less
 * never does.
 */
#include "ui/kit/effects/ManagedVFX.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"

REGISTER_COMPONENT(ManagedVFX);

void ManagedVFX::EachFrame() {
  if (_lifetime <= 0) return;
  _lifetime -= GetWorld().Time().delta;
  if (_lifetime <= 0) GetObject().Destroy();
}
