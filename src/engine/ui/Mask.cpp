/*
 * Answers clipping questions from the graphic beside it. Without a graphic, the mask limits
 * nothing: its box is everywhere and it contains each point.
 */
#include "engine/ui/Mask.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Graphic.h"

REGISTER_COMPONENT(Mask);

Graphic* Mask::GetGraphic() const {
  return Get<Graphic>();
}

Box Mask::WorldBox() const {
  const Graphic* graphic = GetGraphic();
  return graphic ? WorldBoxOf(graphic->GetRect()) : kEverywhere;
}

bool Mask::Contains(Vec3 world) const {
  const Graphic* graphic = GetGraphic();
  return !graphic || graphic->HitTest(world);
}
