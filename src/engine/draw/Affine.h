#pragma once

#include "engine/Math.h"

/// Where something flat stands: moved, turned, scaled or sheared. A point p lands on
/// `origin + right * p.x + up * p.y`.
struct Affine {
  Vec2 right{1, 0}, up{0, 1}, origin;

  static constexpr Affine Move(Vec2 by) { return {{1, 0}, {0, 1}, by}; }
  static constexpr Affine Scale(Vec2 by) { return {{by.x, 0}, {0, by.y}, {}}; }
  static Affine Turn(float radians) {
    const float c = std::cos(radians), s = std::sin(radians);
    return {{c, s}, {-s, c}, {}};
  }
  /// Takes one rectangle onto another.
  static constexpr Affine Fit(Box from, Box to) {
    const Vec2 scale{to.width / from.width, to.height / from.height};
    return {{scale.x, 0}, {0, scale.y}, to.Position() - from.Position() * scale};
  }

  constexpr Vec2 operator*(Vec2 p) const { return origin + right * p.x + up * p.y; }
  /// First `inner`, then this one: a child's placement is `parent * child`.
  constexpr Affine operator*(const Affine& inner) const {
    return {right * inner.right.x + up * inner.right.y, right * inner.up.x + up * inner.up.y,
            *this * inner.origin};
  }
  /// The way back. Nothing leads back from a placement without extent: it gives the origin.
  constexpr Affine Inverse() const {
    const float area = right.x * up.y - right.y * up.x, k = area != 0 ? 1 / area : 0;
    const Vec2 r{up.y * k, -right.y * k}, u{-up.x * k, right.x * k};
    return {r, u, -(r * origin.x + u * origin.y)};
  }
  constexpr bool operator==(const Affine&) const = default;
};

/// The upright rectangle around a placed one.
Box Around(const Affine& placement, Box box);
/// What both have in common; without a size when that is nothing.
Box Overlap(Box a, Box b);
