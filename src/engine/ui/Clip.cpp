#include "engine/ui/Clip.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"

REGISTER_COMPONENT(ClipArea);

bool ClipArea::Contains(Vec3 world) const {
  return GetRect().LocalBox().Contains(GetRect().ToLocal(world).Flat());
}

Box ClipArea::WorldBox() const {
  const std::array<Vec3, 4> corners = GetRect().WorldCorners();
  Vec2 low = corners[0].Flat(), high = low;
  for (const Vec3& corner : corners) {
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}
