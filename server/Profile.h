#pragma once

#include "protocol/players/PlayerInfoAndStats.h"

namespace server {
class Player;

/// What others see of a player: name, statistics, and how he has decorated it.
PlayerInfoAndStats Profile(const Player& player);
void SetProfile(Player& player, const PlayerInfoAndStats& profile);

}  // namespace server
