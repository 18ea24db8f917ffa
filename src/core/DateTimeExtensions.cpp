/*
 * Words the time left until a moment, or a given span, as days, hours and minutes, rounded
 * upwards.
 */
#include "core/DateTimeExtensions.h"

#include <fmt/format.h>

#include "engine/device/Texts.h"

std::string DateTimeExtensions::ToTimeRemainingString(DateTime time, bool condensed) {
  return TimespanToTimeRemainingString(time - DateTime::UtcNow(), condensed);
}

std::string DateTimeExtensions::TimespanToTimeRemainingString(TimeSpan ts, bool condensed) {
  const bool inHours = condensed && ts >= TimeSpan::FromHours(1);
  // One unit more makes up for the fraction cut off below: 90 seconds give "2m", and a span that
  // is over gives "1m". Condensed, 1 hour 20 minutes becomes "2h".
  const TimeSpan left =
      std::max(ts, TimeSpan()) + (inHours ? TimeSpan::FromHours(1) : TimeSpan::FromMinutes(1));
  std::string minutes = Texts::Say("{0}m", {left.Minutes()});
  if (left < TimeSpan::FromHours(1)) return minutes;
  const std::string text = left.Days() > 0 ? Texts::Say("{0}d {1}h", {left.Days(), left.Hours()})
                                           : Texts::Say("{0}h", {left.Hours()});
  return condensed ? text : text + " " + minutes;
}

std::string DateTimeExtensions::SecondsToTimeRemaining(int timeRemainingSeconds) {
  return TimespanToTimeRemainingString(TimeSpan::FromSeconds(timeRemainingSeconds), false);
}
