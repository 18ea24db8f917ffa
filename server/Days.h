#pragma once

#include "engine/device/DateTime.h"

namespace server {

// What changes by the day changes at midnight, UTC.

constexpr TimeSpan kDay = TimeSpan::FromDays(1);
constexpr TimeSpan kWeek = TimeSpan::FromDays(7);

/// Counted from a Monday.
inline int64_t Today() {
  return DateTime::UtcNow().ticks / kDay.ticks;
}
inline DateTime NextMidnight() {
  return {(Today() + 1) * kDay.ticks, DateTime::Kind::Utc};
}

/// When something ends that begins anew each time it has ended. The same moment: it hasn't yet.
inline DateTime NextEnd(DateTime end, TimeSpan period) {
  const int64_t passed = (DateTime::UtcNow() - end).ticks;
  return passed < 0 ? end : end + TimeSpan{(passed / period.ticks + 1) * period.ticks};
}

}  // namespace server
