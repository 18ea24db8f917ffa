#pragma once

#include <cstdint>
#include <utility>

namespace server::match {

/// Chance that is the same for the same seed, on every machine: the standard's distributions
/// aren't. The generator is SplitMix64: its state is copied for each move that a computer weighs,
/// and `Random`'s is large.
class Dice {
 public:
  Dice() = default;
  explicit Dice(uint64_t seed) : _state(seed) {}

  uint64_t Next() {
    uint64_t mixed = _state += 0x9E3779B97F4A7C15;
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    return mixed ^ mixed >> 31;
  }
  /// Both included.
  int Between(int least, int most) { return least + int(Next() % uint64_t(most - least + 1)); }
  bool Percent(int chance) { return Between(1, 100) <= chance; }

  /// The list isn't empty.
  template <class List>
  auto OneOf(const List& list) {
    return list[Between(0, int(list.size()) - 1)];
  }
  template <class List>
  void Shuffle(List& list) {
    for (int i = int(list.size()) - 1; i > 0; --i) std::swap(list[i], list[Between(0, i)]);
  }

 private:
  uint64_t _state = 0;
};

}  // namespace server::match
