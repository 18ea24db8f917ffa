#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <optional>

#include "engine/Math.h"

/// Keeps the line free for the game while files are downloaded. What the game server says comes
/// behind all that is on its way already. So the downloads that share this ask for pieces, and all
/// together for no more than the line brings in a moment: on a fast line for many whole files, on a
/// slow one for a small piece of one. Belongs to the thread that uses it.
class DownloadPace {
 public:
  struct Wish {
    int64_t bytes = 0;
    /// The player waits for it, so it needn't wait for others.
    std::function<bool()> isUrgent;
    /// Gets how many bytes to ask for now. `End` must follow.
    std::function<void(int64_t bytes)> begin;
  };
  /// Begins within this call, or when there is room for it.
  void Ask(Wish wish);
  /// How long the bytes that a wish was allowed have taken; none: they won't come. `journey` is the
  /// part of that before the answer began to come.
  void End(int64_t bytes, std::optional<Seconds> duration, Seconds journey = 0);
  /// A wish may have become urgent.
  void BeginNext();

 private:
  // Smaller pieces would be mostly their requests. On a line with 8 kB/s this takes half a second.
  static constexpr int64_t kLeast = 4 << 10;

  void Change(double times);

  int64_t _most = kLeast;  // that may be under way at once
  int64_t _underWay = 0;
  /// Bytes that were asked for before `_most` changed: how long they take says nothing about it.
  int64_t _askedBefore = 0;
  /// Bytes that have come without delay since then, one piece after the other.
  int64_t _cameSoon = 0;
  /// How long an answer takes that waits for no other: a far server doesn't make a line slow.
  Seconds _journey = 0;
  std::list<Wish> _wishes;
};
