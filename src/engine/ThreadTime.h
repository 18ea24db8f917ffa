#pragma once

#include <ctime>

#include "engine/Math.h"

/// How long the calling thread has computed since it began. Unlike a clock it doesn't count the
/// time in which other programs had the processor.
inline Seconds ThreadTime() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}
