#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

/// Lengths of time and points in time since the start, in seconds.
using Seconds = double;

/// A point or a distance. Code counts x to the right and y upwards.
struct Vec2 {
  float x = 0, y = 0;

  constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  constexpr Vec2 operator-() const { return {-x, -y}; }
  constexpr Vec2 operator*(float k) const { return {x * k, y * k}; }
  constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
  constexpr Vec2 operator/(float k) const { return {x / k, y / k}; }
  constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
  constexpr bool operator==(const Vec2&) const = default;
  float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3 {
  float x = 0, y = 0, z = 0;

  constexpr Vec3() = default;
  constexpr Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
  constexpr Vec3(Vec2 v, float z = 0) : x(v.x), y(v.y), z(z) {}  // NOLINT: a flat point is one
  constexpr Vec2 Flat() const { return {x, y}; }
  constexpr Vec3 operator+(Vec3 o) const { return {x + o.x, y + o.y, z + o.z}; }
  constexpr Vec3 operator-(Vec3 o) const { return {x - o.x, y - o.y, z - o.z}; }
  constexpr Vec3 operator-() const { return {-x, -y, -z}; }
  constexpr Vec3 operator*(float k) const { return {x * k, y * k, z * k}; }
  constexpr Vec3 operator*(Vec3 o) const { return {x * o.x, y * o.y, z * o.z}; }
  constexpr Vec3 operator/(float k) const { return {x / k, y / k, z / k}; }
  constexpr Vec3& operator+=(Vec3 o) { return *this = *this + o; }
  constexpr bool operator==(const Vec3&) const = default;
  float Length() const { return std::sqrt(x * x + y * y + z * z); }
};

struct Vec4 {
  float x = 0, y = 0, z = 0, w = 0;
  constexpr bool operator==(const Vec4&) const = default;
};

/// Red, green, blue and alpha from 0 to 1, not multiplied by alpha.
struct Color {
  float r = 1, g = 1, b = 1, a = 1;

  static constexpr Color Hex(uint32_t rgb, float alpha = 1) {
    return {((rgb >> 16) & 255) / 255.f, ((rgb >> 8) & 255) / 255.f, (rgb & 255) / 255.f, alpha};
  }
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  constexpr Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  constexpr bool operator==(const Color&) const = default;
};

/// A placement in space: three axes and an origin, applied to points as axes * point + origin.
struct Matrix {
  Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

  /// Turns by degrees about z, x, y (in this order), scales first.
  static Matrix From(Vec3 position, Vec3 degrees, Vec3 scale);
  constexpr Vec3 Direction(Vec3 d) const { return x * d.x + y * d.y + z * d.z; }
  constexpr Vec3 Point(Vec3 p) const { return Direction(p) + origin; }
  constexpr Matrix operator*(const Matrix& inner) const {
    return {Direction(inner.x), Direction(inner.y), Direction(inner.z), Point(inner.origin)};
  }
  /// The turn alone, of a matrix without scale.
  Vec3 Degrees() const;
  /// Flattened axes (a scale of 0) invert to 0 instead of failing.
  Matrix Inverse() const;
  constexpr bool operator==(const Matrix&) const = default;
};

/// An upright rectangle: its lower left corner and its size.
struct Box {
  float x = 0, y = 0, width = 0, height = 0;

  constexpr float Right() const { return x + width; }
  constexpr float Top() const { return y + height; }
  constexpr Vec2 Position() const { return {x, y}; }
  constexpr Vec2 Size() const { return {width, height}; }
  constexpr Vec2 Center() const { return {x + width / 2, y + height / 2}; }
  constexpr bool Contains(Vec2 p) const {
    return p.x >= x && p.y >= y && p.x < Right() && p.y < Top();
  }
  constexpr bool operator==(const Box&) const = default;
};

template <class T>
constexpr T Lerp(T from, T to, float share) {
  return from + (to - from) * share;
}

constexpr Color Lerp(Color from, Color to, float share) {
  return {Lerp(from.r, to.r, share), Lerp(from.g, to.g, share), Lerp(from.b, to.b, share),
          Lerp(from.a, to.a, share)};
}
