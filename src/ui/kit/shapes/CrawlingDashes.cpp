/*
 * Builds a ring of evenly spaced dashes with round ends along a rounded rectangle. BuildMesh
 * shifts all dashes by the time that has passed, and At turns each distance along the edge into a
 * point.
 */
#include "ui/kit/shapes/CrawlingDashes.h"

#include <numbers>

#include "engine/draw/Mesh.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"

REGISTER_COMPONENT(CrawlingDashes);

namespace {
constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;
constexpr size_t kCapCorners = 5;

Vec2 RightOf(Vec2 direction) {
  return {direction.y, -direction.x};
}
}  // namespace

// Starts behind the upper left corner and runs clockwise. Each pass takes a side and a corner off
// the distance; the radius must be above 0, as it is divided by.
Vec2 CrawlingDashes::At(float distance) const {
  const Box box = GetRect().LocalBox();
  const float corner = kQuarterTurn * _radius;
  Vec2 point{box.x + _radius, box.Top()};
  // Side after side, each with the corner after it; more than one round does no harm.
  for (Vec2 ahead{1, 0};; ahead = RightOf(ahead)) {
    const float side = std::max((ahead.x != 0 ? box.width : box.height) - 2 * _radius, 0.0f);
    if (distance <= side) return point + ahead * distance;
    distance -= side;
    const float turn = std::min(distance, corner) / _radius;
    point += ahead * (side + _radius * std::sin(turn)) +
             RightOf(ahead) * (_radius * (1 - std::cos(turn)));
    if (distance <= corner) return point;
    distance -= corner;
  }
}

void CrawlingDashes::BuildMesh(Mesh& mesh) {
  const Vec2 size = GetRect().Size();
  const float round = 2 * (size.x + size.y) - (8 - 4 * kQuarterTurn) * _radius;
  if (_radius <= 0 || _step <= 0 || round < _step) return;
  // The step is stretched so that whole dashes close the ring: 200 by 100 with radius 24 is about
  // 558.8 round, which gives 11 dashes 50.8 apart.
  const int count = int(round / _step);
  const float step = round / float(count);
  // After one step each dash stands where the next one stood, so the wrap isn't seen.
  const auto crawled = float(std::fmod(GetWorld().Time().now * _speed, step));
  for (int dash = 0; dash < count; ++dash) {
    const float start = crawled + float(dash) * step;
    const Vec2 tail = At(start), head = At(start + _length);
    const Vec2 along = (head - tail) * (_thickness / 2 / (head - tail).Length());
    const Vec2 aside = RightOf(along);
    // A half circle around each end.
    std::array<Vec2, 2 * kCapCorners> outline;
    for (size_t i = 0; i < kCapCorners; ++i) {
      const float angle = 2 * kQuarterTurn * float(i) / (kCapCorners - 1);
      // Runs from the right side over the tip to the left; subtracting it at the tail continues
      // the outline in the same direction.
      const Vec2 out = aside * std::cos(angle) + along * std::sin(angle);
      outline[i] = head + out;
      outline[kCapCorners + i] = tail - out;
    }
    mesh.AddShape(outline, Rgba());
  }
}
