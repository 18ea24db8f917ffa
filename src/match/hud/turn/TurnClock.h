#pragma once

#include <optional>

#include "engine/device/DateTime.h"
#include "engine/scene/World.h"

/// Counts as the server's turn timer does: on while the game is in the background, where the
/// world's own clocks stand still. Its owner passes the `Paused` hook on.
class TurnClock {
 public:
  Seconds Now(const World& world) const { return world.Time().realNow + _timeAway; }

  void Paused(bool paused) {
    if (_leftAt) _timeAway += std::max((DateTime::UtcNow() - *_leftAt).TotalSeconds(), 0.0);
    _leftAt = paused ? std::optional(DateTime::UtcNow()) : std::nullopt;
  }

 private:
  Seconds _timeAway = 0;
  std::optional<DateTime> _leftAt;
};
