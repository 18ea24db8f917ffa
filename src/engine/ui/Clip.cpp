/*
 * Finds the upright box around a rectangle's corners in the world, and tests points in a clip
 * area's own space, so that a turned area still cuts along its real edges.
 */
#include "engine/ui/Clip.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"

REGISTER_COMPONENT(ClipArea);

Box WorldBoxOf(const Rect& rect) {
  const std::array<Vec3, 4> corners = rect.WorldCorners();
  // Starts from a corner, as starting from zero would stretch the box to the origin.
  Vec2 low = corners[0].Flat(), high = low;
  for (const Vec3& corner : corners) {
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Box Clip::WorldBox() const {
  return WorldBoxOf(GetRect());
}

bool ClipArea::Contains(Vec3 world) const {
  return GetRect().LocalBox().Contains(GetRect().ToLocal(world).Flat());
}
