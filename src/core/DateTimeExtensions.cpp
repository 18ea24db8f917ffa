#include "core/DateTimeExtensions.h"

#include <fmt/format.h>

#include "engine/device/Texts.h"

std::string DateTimeExtensions::ToTimeRemainingString(DateTime time, bool condensed) {
  return TimespanToTimeRemainingString(time - DateTime::UtcNow(), condensed);
}

std::string DateTimeExtensions::TimespanToTimeRemainingString(TimeSpan ts, bool condensed) {
  // The smallest unit that is shown is rounded up, and carries into the next.
  const int64_t whole = std::max<int64_t>(ts.ticks / TimeSpan::FromMinutes(1).ticks, 0);
  const int64_t minutes = whole + 1;
  if (minutes < 60) return fmt::format("{}m", minutes);
  const int64_t hours = condensed ? whole / 60 + 1 : minutes / 60;
  const std::string text =
      ts.Days() > 0 ? Texts::Say("{0}d {1}h", {hours / 24, hours % 24}) : fmt::format("{}h", hours);
  return condensed ? text : fmt::format("{} {}m", text, minutes % 60);
}

std::string DateTimeExtensions::SecondsToTimeRemaining(int timeRemainingSeconds) {
  return TimespanToTimeRemainingString(TimeSpan::FromSeconds(timeRemainingSeconds), false);
}
