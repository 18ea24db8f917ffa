#include "engine/ui/Graphic.h"

#include "engine/scene/Object.h"

void Graphic::SetColor(Color color) {
  if (color == _color) return;
  _color = color;
  ChangeLook();
}

void Graphic::SetMaterial(std::shared_ptr<Material> material) { _material = std::move(material); }

bool Graphic::HitTest(Vec3 world) const {
  return GetRect().LocalBox().Contains(GetRect().ToLocal(world).Flat());
}
