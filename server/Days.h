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
/// The moment at which a day begins.
inline DateTime Midnight(int64_t day) {
  return {day * kDay.ticks, DateTime::Kind::Utc};
}
inline DateTime NextMidnight() {
  return Midnight(Today() + 1);
}

/// Whether something that begins anew each time has ended. So has what lies more than two periods
/// ahead: the machine's date was wrong when that was set.
inline bool IsOver(DateTime end, TimeSpan period) {
  const int64_t left = (end - DateTime::UtcNow()).ticks;
  return left <= 0 || left > 2 * period.ticks;
}
/// The midnight at which it ends next. The same moment: it hasn't ended yet.
inline DateTime NextEnd(DateTime end, TimeSpan period) {
  if (!IsOver(end, period)) return end;
  const int64_t days = period.ticks / kDay.ticks;
  const int64_t passed = (Today() - end.ticks / kDay.ticks) % days;  // below 0 after a wrong date
  return Midnight(Today() + (passed < 0 ? 0 : days) - passed);
}

}  // namespace server
