/*
 * Gives the time since boot, or the one that `SetUptime` put in place.
 */
#include "engine/device/Uptime.h"

#include <atomic>
#include <ctime>

namespace {
// Stands for no time in place; real uptimes are never negative.
constexpr Seconds kOfTheMachine = -1;
std::atomic<Seconds> uptimeInPlace = kOfTheMachine;
}  // namespace

Seconds Uptime() {
  if (const Seconds uptime = uptimeInPlace; uptime != kOfTheMachine) return uptime;
  timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

void SetUptime(std::optional<Seconds> uptime) {
  uptimeInPlace = uptime.value_or(kOfTheMachine);
}
