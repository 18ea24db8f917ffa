#pragma once

#include "protocol/progression/Reward.h"

namespace server {
class Player;

/// Gives a player a reward, whatever kind it is, and tells what came of it: who has all that it
/// could be gets credits. Services that reward something say so here.
RewardClaim Give(Player& player, const Reward& reward, const ClaimInfo& info = {});

// What others than the balances' services give.

/// Bytes of a card that he may not even know yet.
void GiveBytes(Player& player, uint32_t cardId, int32_t amount);
/// He can activate it from now on. False: he could before.
bool DiscoverCard(Player& player, uint32_t cardId);
/// They count for the road of the account's level, which gives its rewards when it is asked next.
void GiveResearchPoints(Player& player, int32_t amount);

}  // namespace server
