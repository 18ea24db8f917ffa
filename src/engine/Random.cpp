/*
 * Turns the engine's 64-bit numbers into ranges and points.
 */
#include "engine/Random.h"

Random& Random::Current() {
  static Random random((uint64_t(std::random_device()()) << 32) ^ std::random_device()());
  return random;
}

int Random::Int(int from, int below) {
  if (below <= from) return from;
  uint64_t choices = uint64_t(int64_t(below) - from);
  return int(from + int64_t(_engine() % choices));
}

float Random::Float(float from, float to) {
  // The top 24 bits, as many as a float holds exactly, over their highest value: 0 gives `from`,
  // all ones give `to`.
  return from + (to - from) * (float(_engine() >> 40) / float((1 << 24) - 1));
}

Vec2 Random::InUnitCircle() {
  while (true) {
    Vec2 point{Float(-1, 1), Float(-1, 1)};
    // Points in the square's corners are drawn again, which keeps the others evenly spread.
    if (point.Length() <= 1) return point;
  }
}

Vec3 Random::InUnitSphere() {
  while (true) {
    Vec3 point{Float(-1, 1), Float(-1, 1), Float(-1, 1)};
    if (point.Length() <= 1) return point;
  }
}
