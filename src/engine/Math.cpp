/*
 * Builds placements from position, turn and scale, reads the turn back and inverts them. `Degrees`
 * relies on the very terms that `From` writes into its axes, so the two must change together.
 */
#include "engine/Math.h"

#include <numbers>

namespace {
constexpr float kToRadians = std::numbers::pi_v<float> / 180;
}

Matrix Matrix::From(Vec3 position, Vec3 degrees, Vec3 scale) {
  if (degrees == Vec3()) return {{scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, position};
  const float sx = std::sin(degrees.x * kToRadians), cx = std::cos(degrees.x * kToRadians);
  const float sy = std::sin(degrees.y * kToRadians), cy = std::cos(degrees.y * kToRadians);
  const float sz = std::sin(degrees.z * kToRadians), cz = std::cos(degrees.z * kToRadians);
  const Vec3 x{cy * cz + sy * sx * sz, cx * sz, cy * sx * sz - sy * cz};
  const Vec3 y{sy * sx * cz - cy * sz, cx * cz, sy * sz + cy * sx * cz};
  const Vec3 z{sy * cx, -sx, cy * cx};
  return {x * scale.x, y * scale.y, z * scale.z, position};
}

Vec3 Matrix::Degrees() const {
  // In `From`, z.y is -sin x, z.x / z.z is tan y and x.y / y.y is tan z. The clamp keeps a sine
  // rounded to just above 1 from giving NaN.
  return Vec3{std::asin(std::clamp(-z.y, -1.f, 1.f)), std::atan2(z.x, z.z), std::atan2(x.y, y.y)} /
         kToRadians;
}

Matrix Matrix::Inverse() const {
  const auto cross = [](Vec3 a, Vec3 b) {
    return Vec3{a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
  };
  const auto dot = [](Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; };
  const Vec3 yz = cross(y, z);
  const float volume = dot(x, yz);
  const float k = volume == 0 ? 0 : 1 / volume;
  const Vec3 rowX = yz * k, rowY = cross(z, x) * k, rowZ = cross(x, y) * k;
  Matrix result{{rowX.x, rowY.x, rowZ.x}, {rowX.y, rowY.y, rowZ.y}, {rowX.z, rowY.z, rowZ.z}, {}};
  // With a scale of 2 and an origin at x = 6, the axes become 0.5 and the origin -3, so that 6
  // goes back to 0.
  result.origin = -result.Direction(origin);
  return result;
}
