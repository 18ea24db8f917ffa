#pragma once

#include "protocol/Command.h"
#include "protocol/lobby/GameModeDbRecord.h"

struct OfferGameModesCommand : ICommand {
  GameModeDatabase all_game_modes;
};

/// The player's choice, and the server's word that it is the one.
struct GameModeSelectedCommand : ICommand {
  GameModeDbRecord game_mode_selected;
  ::GameType GameType = ::GameType::Unknown;
};
