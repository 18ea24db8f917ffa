#pragma once

#include <deque>
#include <functional>
#include <limits>

#include "engine/Math.h"

namespace harness {

/// What comes to the phones, from the game server and from the web, comes over one line: one after
/// the other, in the order in which it was sent.
class Line {
 public:
  Line();
  ~Line();
  Line(const Line&) = delete;

  /// As long as nothing else is said, everything is there at once.
  double bytesPerSecond = std::numeric_limits<double>::infinity();

  void Bring(double bytes, std::function<void()> arrive);
  void Step(Seconds length);

 private:
  struct Load {
    double left;
    std::function<void()> arrive;
  };
  std::deque<Load> _loads;
};

}  // namespace harness
