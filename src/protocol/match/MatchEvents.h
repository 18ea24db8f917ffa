#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/Ref.h"
#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"

class Object;
class Rect;

/// What the views of a match tell each other.

struct BackgroundLoaded : ICommand {};

/// A short text floats up from something on the board.
struct NotificationCommand : ICommand {
  std::string message;
  Ref<Object> anchorNode;
};

struct CardSlotEnergized : IImmediateCommand {
  /// What the slot's card works on.
  enum class EnergizingTarget : int32_t { Ally, Enemy, Friends, Any, EmptySlot };

  Ref<Rect> slotRect;
  EnergizingTarget energizingTarget = EnergizingTarget::Ally;
};

/// The scoreboard has finished counting.
struct ScoreUIUpdated : ICommand {
  int32_t delta = 0;
  PlayerId player_id = PlayerId::P0;
  int32_t updated_score = 0;
};

/// The emotes are out of the way while cards are drafted.
struct SetEmotePanelVisible : ICommand {
  bool isVisible = false;
};
