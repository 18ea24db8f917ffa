#pragma once

#include <string>

#include "protocol/Command.h"

/// The player has finished a step of the tutorial's match.
struct UserCompletedProgressionCommand : ICommand {};

/// The tutorial's match is over: the server goes on to the next one, or begins again.
struct ProgressTutorialRequest : ICommand {
  bool Reset = false;
};

/// The server starts a part of the tutorial.
struct TriggerRoutineCommand : ICommand {
  std::string RoutineName;
};
