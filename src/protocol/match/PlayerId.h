#pragma once

#include <cstdint>

/// Who takes part in a match. `Null`: nobody yet.
enum class PlayerId : int32_t { P0 = 0, P1 = 1, Spectator = 99, Null = 100 };

/// A side of the match screen. `Player` is whoever looks at it, whether as `P0` or `P1`.
enum class PlayerSide : int32_t { Player, Opponent };
