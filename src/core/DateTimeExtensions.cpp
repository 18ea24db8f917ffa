#include "core/DateTimeExtensions.h"

#include <fmt/format.h>

#include "engine/device/Texts.h"

std::string DateTimeExtensions::ToTimeRemainingString(DateTime time, bool condensed) {
  return TimespanToTimeRemainingString(time - DateTime::UtcNow(), condensed);
}

std::string DateTimeExtensions::TimespanToTimeRemainingString(TimeSpan ts, bool condensed) {
  const bool inHours = condensed && ts >= TimeSpan::FromHours(1);
  const TimeSpan left =
      std::max(ts, TimeSpan()) + (inHours ? TimeSpan::FromHours(1) : TimeSpan::FromMinutes(1));
  if (left < TimeSpan::FromHours(1)) return fmt::format("{}m", left.Minutes());
  const std::string text = left.Days() > 0 ? Texts::Say("{0}d {1}h", {left.Days(), left.Hours()})
                                           : fmt::format("{}h", left.Hours());
  return condensed ? text : fmt::format("{} {}m", text, left.Minutes());
}

std::string DateTimeExtensions::SecondsToTimeRemaining(int timeRemainingSeconds) {
  return TimespanToTimeRemainingString(TimeSpan::FromSeconds(timeRemainingSeconds), false);
}
