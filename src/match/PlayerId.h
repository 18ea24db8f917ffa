#pragma once

#include <cstdint>

/// Who takes part in a match. `Null`: nobody yet.
enum class PlayerId : int32_t { P0 = 0, P1 = 1, Spectator = 99, Null = 100 };
