/*
 * Words a time span with its largest units, rounding the last one shown upwards; the other two
 * entries convert their input and end up there.
 */
#include "ui/kit/DateTimeExtensions.h"

#include <fmt/format.h>

std::string DateTimeExtensions::ToTimeRemainingString(DateTime time, bool condensed) {
  return TimespanToTimeRemainingString(time - DateTime::UtcNow(), condensed);
}

std::string DateTimeExtensions::TimespanToTimeRemainingString(TimeSpan ts, bool condensed) {
  const int d = ts.Days(), h = ts.Hours(), m = ts.Minutes();
  if (d > 0) {
    // 2 days, 3 hours and 10 minutes give "2d 4h" condensed, otherwise "2d 3h 11m".
    return condensed ? fmt::format("{}d {}h", d, h + 1) : fmt::format("{}d {}h {}m", d, h, m + 1);
  }
  if (h > 0) return condensed ? fmt::format("{}h", h + 1) : fmt::format("{}h {}m", h, m + 1);
  // Never "0m": m = 0 gives "1m", and m = 5 gives "6m".
  return fmt::format("{}m", m > 0 ? m + 1 : 1);
}

std::string DateTimeExtensions::SecondsToTimeRemaining(int timeRemainingSeconds) {
  return TimespanToTimeRemainingString(TimeSpan::FromSeconds(timeRemainingSeconds), false);
}
