#pragma once

#include <cstdint>

/// How the decks of a match come about.
enum class GameMode : int32_t { None, Constructed, TeamBuilder, Scenario };

/// What kind of match it is.
enum class GameType : int32_t {
  Unknown,
  Practice,
  Ranked,
  DailyChallenge,
  TeamBuilder,
  DivudaRun,
  Tutorial,
  FriendMatch,
  CentralCircuit,
  BotMatch,
  PvpChallenge,
  Journey,
};
