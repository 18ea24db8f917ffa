/*
 * Scrolls a texture by the clock instead of adding up steps; `fmod` keeps the offset below one
 * texture, so 0.5 a second gives 0.5 after 3 seconds.
 */
#include "ui/kit/effects/VFXScript_OffsetTex.h"

#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Graphic.h"

REGISTER_COMPONENT(VFXScript_OffsetTex);

void VFXScript_OffsetTex::EachFrame() {
  auto* graphic = Get<Graphic>();
  if (!graphic) return;
  const Seconds now = GetWorld().Time().now;
  graphic->OwnMaterial().SetTextureOffset(
      "_MainTex", {float(std::fmod(now * ScrollX, 1)), float(std::fmod(now * ScrollY, 1))});
}
