#pragma once

#include "protocol/progression/RewardCommands.h"

namespace server {
class Player;

/// Gives a player a reward, whatever kind it is, and says what came of it: whoever has all that it
/// could be gets credits or tokens, and omnibytes instead of bytes for a card at its highest level.
/// Services that reward something say so here.
RewardClaim Give(Player& player, const Reward& reward, const ClaimInfo& info = {});

/// Before entries are dropped: what he has won but not claimed goes to his balances.
void GiveUnclaimed(Player& player, std::vector<RewardEntry> entries);
/// For what he hasn't asked for himself: his counters learn of it.
void SendBalances(Player& player, const std::vector<RewardClaim>& claims);

/// Kinds that only the road of the account's level gives; clients read them from its stops.
namespace RoadReward {
constexpr std::string_view Pro = "Pro";
constexpr std::string_view ProDeck = "ProDeck";
constexpr std::string_view GameType = "GameType";
constexpr std::string_view Place = "JourneyLocation";
constexpr std::string_view PvpChallenge = "PvpChallenge";
constexpr std::string_view Machine = "Machine";  ///< its name and its picture as the metadata say
}  // namespace RoadReward

// What others than the balances' services give.

/// Bytes of a card that he may not even know yet.
void GiveBytes(Player& player, uint32_t cardId, int32_t amount);
/// He can activate it from now on. False: he could before.
bool DiscoverCard(Player& player, uint32_t cardId);
/// They count for the road of the account's level, which gives its rewards when it is asked next.
void GiveResearchPoints(Player& player, int32_t amount);
/// Those that each card has from some level on.
void GiveCardMissions(Player& player, uint32_t cardId);
/// The first challenge at a place of the journey.
void OpenPlace(Player& player, int32_t location);
/// One more vending machine, for good.
void AddMachine(Player& player, const RewardMetadata& looks);

}  // namespace server
