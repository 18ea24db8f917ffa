#pragma once

#include <cstdint>

#include "engine/Math.h"

/// Chance for everything that is only seen: jitters, sparks, who blinks when. The same seed gives the
/// same numbers again, so that a test sees what it expects.
class Random {
 public:
  explicit Random(uint64_t seed) : _state(seed) {}
  /// The game's own. Main thread only.
  static Random& Get();
  void Seed(uint64_t seed) { _state = seed; }

  /// From 0 to below 1.
  float Share();
  /// Both ends count.
  float Between(float low, float high) { return Lerp(low, high, Share()); }
  int Between(int low, int high);
  /// Anywhere inside a ball of radius 1.
  Vec3 InBall();

 private:
  uint64_t Next();
  uint64_t _state;
};
