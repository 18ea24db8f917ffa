/*
 * Upright rectangles for culling and clipping: what two share, and what surrounds one that was
 * turned or sheared.
 */
#include "engine/draw/Affine.h"

Box Overlap(Box a, Box b) {
  const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(0.f, std::min(a.Right(), b.Right()) - x),
          std::max(0.f, std::min(a.Top(), b.Top()) - y)};
}

Box Around(const Affine& placement, Box box) {
  const Vec2 corner = placement * box.Position();
  const Vec2 right = placement.right * box.width, up = placement.up * box.height;
  // A part of `right` or `up` that points left or down moves the low edge.
  return {corner.x + std::min(right.x, 0.f) + std::min(up.x, 0.f),
          corner.y + std::min(right.y, 0.f) + std::min(up.y, 0.f),
          std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)};
}
