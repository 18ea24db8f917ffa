#include "engine/Random.h"

#include <random>

Random& Random::Get() {
  static Random random(std::random_device{}());
  return random;
}

// SplitMix64: every state is a good one, also 0.
uint64_t Random::Next() {
  uint64_t mixed = _state += 0x9E3779B97F4A7C15;
  mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9;
  mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EB;
  return mixed ^ (mixed >> 31);
}

float Random::Share() { return float(Next() >> 40) * 0x1p-24f; }

int Random::Between(int low, int high) {
  if (high <= low) return low;
  const auto count = uint64_t(int64_t(high) - low) + 1;
  return int(low + int64_t((Next() >> 32) * count >> 32));
}

Vec3 Random::InBall() {
  for (;;) {
    const Vec3 point{Between(-1.f, 1.f), Between(-1.f, 1.f), Between(-1.f, 1.f)};
    if (point.Length() <= 1) return point;
  }
}
