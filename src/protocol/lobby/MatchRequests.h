#pragma once

#include <cstdint>
#include <string>

#include "protocol/Command.h"
#include "protocol/lobby/GameModes.h"

/// How the client asks for a match, and leaves it. The server answers with a change of scene.

struct MatchPlayRankedRequest : ICommand {};

/// With decks that are drafted.
struct MatchPlayTeamBuilderRequest : ICommand {};

/// Against the computer.
struct MatchPlayPracticeRequest : ICommand {
  ::GameMode GameMode = ::GameMode::Constructed;
  bool TimerEnabled = false;
  int32_t OpponentProId = 3;
  int32_t Difficulty = 0;
};

struct MatchPlayDailyChallengeRequest : ICommand {
  int32_t ScenarioId = 0;
};

struct MatchPlayJourneyRequest : ICommand {
  int32_t ScenarioId = 0;
  int32_t NodeId = 0;
  std::string Label;
};

struct MatchPlayPvpChallengeRequest : ICommand {
  uint32_t ChallengeId = 0;
};

/// The next match of the run.
struct CentralCircuitPlayRequest : ICommand {};

/// To watch a match that others play.
struct MatchJoinRequest : ICommand {
  std::string matchId;
};
struct MatchJoinResponse : ICommand {
  std::string ErrorMsg;
};

/// The id of the match that is being set up: `MatchRejoinRequest` needs it.
struct MatchIdCommand : ICommand {
  std::string MatchId;
};

/// After the connection was lost.
struct MatchRejoinRequest : ICommand {
  int32_t LastSyncId = 0;  ///< the server sends what came after it
  std::string MatchId;
};

struct MatchQuitCommand : ICommand {
  bool TerminateConnection = false;  ///< false: resigns, and sees the result
};

/// While the server still looks for an opponent.
struct CancelMatchmakingRequest : ICommand {};
struct CancelMatchmakingResponse : ICommand {
  bool Success = false;

  std::string ToString() const;
};
