#pragma once

#include <string>
#include <vector>

#include "protocol/lobby/GameModes.h"

namespace server {
class Player;

// Matches for those who needn't know how they are played: tests, and the other services. Positions
// and facts are written as `match/rules/Position.h` says.

/// Against one of the data's people, in place of a match that he may still be in.
void BeginMatch(Player& player, GameMode mode, GameType type);
/// A practice match that goes on from this position; the client is sent there. Gives the error.
std::string BeginMatchFrom(Player& player, const std::string& position);
/// The next match that he asks for, of whatever kind, goes on from this position. Gives the error.
std::string SetNextPosition(Player& player, const std::string& position);
/// All that is true in his match, hidden or not. Empty: he is in none.
std::vector<std::string> MatchFacts(const Player& player);

}  // namespace server
