#pragma once

#include <map>

#include "protocol/Command.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/match/PlayerId.h"
#include "protocol/players/PlayerInfoAndStats.h"
#include "protocol/progression/Mission.h"

enum class TerminationType : int32_t {
  TerminationNormal,
  TerminationPlayerLostConnection,
  TerminationPlayerQuit,
};
using enum TerminationType;

/// How a match went for one player. What it changed is told twice: as it was before and as it is
/// now.
struct PlayerGameResult {
  std::string PlayerName;
  PlayerId Id = PlayerId::P0;
  PlayerId TerminatorId = PlayerId::P0;  ///< who ended the match
  int32_t ProId = 0;
  int32_t Tavos = 0;  ///< the score
  PlayerStats StatsPrev;
  PlayerStats StatsCurr;
  int32_t TavoBalancePrev = 0;
  int32_t TavoBalanceCurr = 0;
  int32_t PremiumBalancePrev = 0;
  int32_t PremiumBalanceCurr = 0;
  int32_t TokenBalancePrev = 0;
  int32_t TokenBalanceCurr = 0;
  // The other way round: fields stand in the order of the server's.
  int32_t ActivationBalanceCurr = 0;
  int32_t ActivationBalancePrev = 0;
  TerminationType TerminationReason = TerminationNormal;
  ::RewardEntry RewardEntry;
  std::map<std::string, std::vector<Mission>> Missions;  ///< "Daily", "Weekly" and "Card"
  std::vector<EventMission> EventMissions;
  PlayerInfoAndStats PlayerInfo;
  std::vector<Reward> MatchRewards;
};

struct GameOverCommandV2 : ICommand {
  PlayerId WinnerId = PlayerId::P0;
  bool WasRanked = false;
  ::GameType GameType = ::GameType::Unknown;
  PlayerGameResult WinnerResult;
  PlayerGameResult LoserResult;
  bool ShowResults = true;
  bool ShowStats = true;
  uint32_t ChallengeId = 0;
  int32_t JourneyNodeId = 0;

  /// Null: he has only watched.
  const PlayerGameResult* ResultOf(PlayerId player) const;
};

/// The match belonged to a run: it goes on, or is over.
struct CentralCircuitShowButtonCommand : ICommand {
  bool Won = false;
  bool Lost = false;
};

/// The client doesn't use it.
struct PlayerLeaderboardResults {
  int32_t Rank = 0;
  int32_t Score = 0;
};
