#pragma once

#include <cstdint>

namespace server {
class Player;

// What counts for the leaderboards that begin anew every day or week.

/// Those whose time is over, and with the day's the Tavos that a profile shows as today's.
void BeginNewRounds(Player& player);
/// Of a match.
void CountForLeaderboards(Player& player, int32_t tavos);
/// `seconds` is 0 for a run that wasn't won.
void CountRunForLeaderboards(Player& player, int32_t score, int32_t seconds);

}  // namespace server
