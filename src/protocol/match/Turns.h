#pragma once

#include <cstdint>
#include <string>

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"

/// How a match moves on: its rounds, phases and turns, and the time that a player has.

struct SetRoundNumCommand : ICommand {
  int32_t value = 0;
};

struct SetPlayerTurnCommand : ICommand {
  PlayerId CurrentPlayerId = PlayerId::P0;
  int32_t TurnIndex = 0;  ///< the player's moves carry it back
};

struct SetMatchPhaseCommand : ICommand {
  std::string Phase;  ///< "Start", "Round", "Turn", "Energize" or "End"
  int32_t Index = 0;  ///< of the round or turn, from 0
  PlayerId CurrentPlayerId = PlayerId::P0;
  bool OpponentPassed = false;
};

/// In milliseconds: first the grace time runs out, then what the player has in the bank.
struct SetPlayerTurnTimerCommand : IImmediateCommand {
  int32_t TimeGrace = 0;
  int32_t TimeBank = 0;
  int32_t TimeMaxBank = 0;
  bool IsPaused = false;
};

struct SetPlayerHasPassedTheirTurnCommand : ICommand {
  PlayerId player_id = PlayerId::P0;
  bool value = false;
};

/// The player has nothing left to do and will pass without a tap.
struct SetPlayerIsExpectedToAutoPassTheirTurnCommand : ICommand {
  ::PlayerId PlayerId = ::PlayerId::P0;
  bool ExpectedToAutoPass = false;
};
