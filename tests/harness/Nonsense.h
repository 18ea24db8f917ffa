#pragma once

#include <cstdint>
#include <span>

#include "engine/Random.h"

struct TypeInfo;
namespace server {
class Player;
}

namespace harness {

/// A server that has lost its mind: it puts commands with every field drawn by chance into a
/// player's match. They travel over the socket and through the queue like any others.
class Nonsense {
 public:
  /// No card and no slot has one of these ids.
  static constexpr int32_t kUnknown[] = {-1, -7, 0, 4711, INT32_MIN, INT32_MAX};
  /// Mostly ids of real cards, rooms and places in the hands.
  static constexpr int32_t kPlausible[] = {0, 1, 1,  2,  2,  3,  3,   4,    4,         5,        5,
                                           8, 9, 21, 22, 31, -1, 100, 4711, INT32_MIN, INT32_MAX};

  /// Every number is one of `numbers`. A fuzzer's `input` makes the first choices, a byte each.
  Nonsense(server::Player& player, std::span<const int32_t> numbers, uint64_t seed,
           std::span<const uint8_t> input = {})
      : _player(player), _numbers(numbers), _chance(seed), _input(input) {}

  /// One command that names a card or a slot.
  void AboutCardsAndSlots();
  /// One command that the board or anything around it hears.
  void AboutAnything();

 private:
  template <class... Commands>
  void PlayOneOf();
  template <class Command>
  void Play();
  void Scramble(const TypeInfo& type, void* value, int depth = 0);
  /// From 0 to just below `count`.
  size_t Choose(size_t count);

  server::Player& _player;
  std::span<const int32_t> _numbers;
  Random _chance;
  std::span<const uint8_t> _input;
};

}  // namespace harness
