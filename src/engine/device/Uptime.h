#pragma once

#include <optional>

#include "engine/Math.h"

/// Seconds since the machine was started, including those that its processor has slept, which
/// `steady_clock` leaves out. Any thread may ask.
Seconds Uptime();
/// A test's own takes its place; none gives it back.
void SetUptime(std::optional<Seconds> uptime);
