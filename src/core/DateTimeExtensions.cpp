#include "core/DateTimeExtensions.h"

#include <fmt/format.h>

#include "engine/device/Texts.h"

std::string DateTimeExtensions::ToTimeRemainingString(DateTime time, bool condensed) {
  return TimespanToTimeRemainingString(time - DateTime::UtcNow(), condensed);
}

std::string DateTimeExtensions::TimespanToTimeRemainingString(TimeSpan ts, bool condensed) {
  // The smallest unit that is shown is rounded up; "60m" doesn't carry into the next.
  const int minutes = std::max(ts.Minutes(), 0) + 1;
  if (ts.Days() <= 0 && ts.Hours() <= 0) return fmt::format("{}m", minutes);
  const int hours = ts.Hours() + (condensed ? 1 : 0);
  const std::string text =
      ts.Days() > 0 ? Texts::Say("{0}d {1}h", {ts.Days(), hours}) : fmt::format("{}h", hours);
  return condensed ? text : fmt::format("{} {}m", text, minutes);
}

std::string DateTimeExtensions::SecondsToTimeRemaining(int timeRemainingSeconds) {
  return TimespanToTimeRemainingString(TimeSpan::FromSeconds(timeRemainingSeconds), false);
}
