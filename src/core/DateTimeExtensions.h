#pragma once

#include <string>

#include "engine/device/DateTime.h"

/// How long something still lasts, as timers and offers say it: "2d 5h 11m", or condensed "2d 6h".
/// Seconds aren't shown: the last unit includes the one that has begun. What is over has "1m" left.
namespace DateTimeExtensions {
std::string ToTimeRemainingString(DateTime time, bool condensed);
std::string TimespanToTimeRemainingString(TimeSpan ts, bool condensed);
std::string SecondsToTimeRemaining(int timeRemainingSeconds);
}  // namespace DateTimeExtensions
