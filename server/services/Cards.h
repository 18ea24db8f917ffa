#pragma once

#include "protocol/collection/CardCommands.h"

struct ResearchPack;

namespace server {
class Player;

// The cards of a player, for whoever gives him some or sells their levels.

/// What he has of them, with the catalogue as it is now, not as it was when he last got a card.
GetClientCardsResponse CardsOf(const Player& player);
/// Null: there is none above the one that he has.
const CardLevelData* NextLevel(const GetClientCardsResponse& cards, uint32_t cardId);
/// He owns it from now on, at its first level. False: he did before.
bool ActivateCard(Player& player, uint32_t cardId);
/// It reaches the next level, and gives all that this brings.
std::vector<RewardClaim> LevelUpCard(Player& player, uint32_t cardId);
bool OwnsAll(const GetClientCardsResponse& cards, const ResearchPack& pack);
/// Activates one card that he doesn't own yet. Whoever has all of them gets something in its place.
void OpenPack(Player& player, ResearchPack& pack);

}  // namespace server
