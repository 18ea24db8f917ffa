#pragma once

#include "protocol/lobby/GameModes.h"

namespace server {

class Player;

/// The player's match begins, in place of one that he may still be in.
void BeginMatch(Player& player, GameMode mode, GameType type);

}  // namespace server
