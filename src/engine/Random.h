#pragma once

#include <cstdint>
#include <random>
#include <utility>

#include "engine/Math.h"

/// Chance for the eye and the ear: effects, shuffled sounds, idle animations. Not for secrets;
/// those come from `SecureRandom`. The same seed gives the same numbers on every device.
class Random {
 public:
  explicit Random(uint64_t seed) : _engine(seed) {}
  /// The one that the game uses; another seed at every start. Tests give it their own.
  static Random& Current();

  void Seed(uint64_t seed) { _engine.seed(seed); }

  /// From `from` to just below `below`; `from` when there is nothing between.
  int Int(int from, int below);
  /// Both ends included.
  float Float(float from = 0, float to = 1);
  Vec2 InUnitCircle();
  Vec3 InUnitSphere();
  template <class List>
  void Shuffle(List& list) {
    for (int i = int(list.size()) - 1; i > 0; --i) std::swap(list[i], list[Int(0, i + 1)]);
  }

 private:
  std::mt19937_64 _engine;
};
