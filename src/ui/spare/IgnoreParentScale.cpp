#include "ui/spare/IgnoreParentScale.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(IgnoreParentScale);

void IgnoreParentScale::AfterFrame() {
  Object* parent = GetObject().Parent();
  if (!parent) return;
  const Vec3 outer = parent->GetRect().Scale();
  // Below something flat nothing is seen, whatever its scale.
  if (outer.x == 0 || outer.y == 0 || outer.z == 0) return;
  GetRect().SetScale(
      {_scaleOverride.x / outer.x, _scaleOverride.y / outer.y, _scaleOverride.z / outer.z});
}
