#pragma once

#include "engine/device/DateTime.h"

namespace server {

/// When it ends next, if it ended then and begins anew each time.
inline DateTime NextEnd(DateTime end, TimeSpan period) {
  const int64_t passed = (DateTime::UtcNow() - end).ticks;
  if (passed < 0) return end;
  return end + TimeSpan{(passed / period.ticks + 1) * period.ticks};
}

}  // namespace server
