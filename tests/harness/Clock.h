#pragma once

#include <atomic>

#include "engine/Math.h"
#include "engine/device/DateTime.h"

namespace server {
class GameServer;
}

namespace harness {

/// The date of a test, and its `Uptime`, for as long as this exists: it begins on Wednesday, 3
/// March 2027, at noon, and moves only when it is told to.
class Clock {
 public:
  Clock();
  ~Clock();

  /// By one frame. The server, if there is one, gets the ticks that fall into it.
  void Advance(Seconds length, server::GameServer* server);
  /// Only the date.
  void Skip(TimeSpan span) { _now += span.ticks; }

 private:
  std::atomic<int64_t> _now;  // other threads' log lines read it
  Seconds _sinceTick = 0;
};

}  // namespace harness
