#pragma once

#include "protocol/Command.h"

/// What can be written over the board: each slot's chance to be energized, and the names of the
/// rows.

// As the player has it in the settings.
struct ShowPercentageOverlayCommand : ICommand {};
struct HidePercentageOverlayCommand : ICommand {};
struct ShowRowLabelsCommand : ICommand {};
struct HideRowLabelsCommand : ICommand {};

// While a card is dragged.
struct ShowPercentageOnCardDragged : ICommand {};
struct HidePercentageOnCardDragged : ICommand {};

/// The button beside the board.
struct SetShowBoardPercentCommand : ICommand {
  bool Value = false;
};
