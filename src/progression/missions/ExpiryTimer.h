#pragma once

#include <functional>

#include "engine/device/DateTime.h"
#include "engine/scene/Component.h"

/// Asks for new data when the old have expired. On a device whose clock is ahead even new ones have
/// expired already: then it asks at once, and again after pauses that grow.
class ExpiryTimer {
 public:
  /// `what` is for the log.
  explicit ExpiryTimer(const char* what = "missions") : _what(what) {}

  /// Forgets what it waited for before. The call comes a second after the moment, when the server
  /// has something new. The owner holds the timer.
  void Start(Component& owner, DateTime expiration, std::function<void()> refresh);
  void Stop();

 private:
  void Refresh(const std::function<void()>& refresh);

  const char* _what;
  TaskHandle _waiting;
  DateTime _next = DateTime::Min();  // the earliest moment for what had expired when it came
  TimeSpan _pause;
};
