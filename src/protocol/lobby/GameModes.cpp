/*
 * Registers the enumerators of both enums for reflection.
 */
#include "protocol/lobby/GameModes.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(GameMode, None, Constructed, TeamBuilder, Scenario);
// `TeamBuilder` is in both enums with different values: 2 in `GameMode`, 4 here.
REGISTER_ENUM(GameType, Unknown, Practice, Ranked, DailyChallenge, TeamBuilder, DivudaRun, Tutorial,
              FriendMatch, CentralCircuit, BotMatch, PvpChallenge, Journey);
