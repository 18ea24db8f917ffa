#pragma once

#include "protocol/lobby/GameModes.h"

struct DailyChallengePlayerData;

namespace server {
class Player;
namespace match {
class Match;
}

/// How a match has ended for a player.
struct MatchResult {
  GameType type = GameType::Unknown;
  bool won = false;
  int32_t tavos = 0;  ///< that he has scored
  int32_t seconds = 0;
  uint32_t challengeId = 0;  ///< of the challenge between players that it belonged to
  int32_t journeyNodeId = 0;
  uint32_t rewardId = 0;  ///< of what the scenario has promised
};

/// The run, the journey, today's challenge or the one between players advances, and the player is
/// told.
void CountForModes(Player& player, const MatchResult& result);

/// The match of this mode that he plays, or of which he sees the results. What it is about may have
/// ended since it began. Null: none.
const match::Match* MatchOf(const Player& player, GameType type);

/// A day without a victory has ended his streak, even while he was away.
DailyChallengePlayerData DailyChallengesOf(const Player& player);

/// He has won this place of the journey, but not claimed all that it brings.
bool HasJourneyRewardsWaiting(const Player& player, int32_t nodeId);

// Each mode's part of it, in the service of its name.
void CountForCentralCircuit(Player& player, const MatchResult& result);
void CountForDailyChallenge(Player& player, const MatchResult& result);
void CountForJourney(Player& player, const MatchResult& result);
void CountForPvpChallenge(Player& player, const MatchResult& result);

}  // namespace server
