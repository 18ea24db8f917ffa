#pragma once

#include <cstdint>

#include "protocol/Command.h"

/// The drafts before a match, in which players pick cards while the time runs: the standard one,
/// and that of draft mode, where they build the whole deck.

struct ShowStandardDraftCommand : ICommand {
  int32_t PicksRemaining = 0;
};
/// Until the opponent has picked.
struct SetStandardDraftWaitingCommand : ICommand {};
struct HideStandardDraftCommand : ICommand {};

struct SetTeamBuilderDraftShownCommand : ICommand {
  bool Visible = false;
};
struct SetTeamBuilderDraftWaitingCommand : ICommand {
  bool Waiting = false;
};

struct SetDraftTimerCommand : ICommand {
  int32_t TimerDuration = 0;  ///< milliseconds; 0 or less: no hurry
};
