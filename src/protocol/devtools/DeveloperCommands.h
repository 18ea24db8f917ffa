#pragma once

#include <cstdint>
#include <string>

#include "protocol/Command.h"
#include "protocol/lobby/GameModes.h"

/// What the debug panel asks of a developers' server.

/// A match against a bot.
struct BotStartMatchCommand : ICommand {
  GameMode Mode = GameMode::None;
};
struct BotStartTournamentCommand : ICommand {
  int32_t Count = 0;  ///< of matches
};
// The client doesn't use these answers.
struct BotJoinMatchResponse : ICommand {};
struct BotStartMatchResponse : ICommand {};

struct ForceReassignMissionsRequest : ICommand {
  bool DailyMissions = false;
  bool WeeklyMissions = false;
};
struct ForceReassignArcadeMachinesRequest : ICommand {};

/// Sets a score in the running match.
enum class CheatPlayer : int32_t { Player, Opponent };
struct CheatSetScoreCommand : ICommand {
  CheatPlayer WhichPlayer = CheatPlayer::Player;
  int32_t Score = 0;
};

/// Copies all cards from one server environment to another.
struct SynchronizeCardDatabaseRequest : ICommand {
  std::string FromEnv;
  std::string ToEnv;
};
struct SynchronizeCardDatabaseResponse : ICommand {
  bool Success = false;
  std::string Err;
};
