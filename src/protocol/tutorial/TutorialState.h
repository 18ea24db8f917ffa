#pragma once

#include "protocol/Command.h"
#include "protocol/CommandConverter.h"

/// The steps that the server hears of: the last one of the matches, and the last one of the menu.
enum class TutorialSteps { Tutorial3, Dashboard2 };

struct GetPlayerTutorialStateRequestV4 : ICommand {};
struct GetPlayerTutorialStateResponseV4 : IImmediateCommand {
  OperationResult Result;
  bool Completed = false;
};

struct CompleteTutorialRequestV4 : ICommand {
  std::string TutorialStep;  ///< the name of one of the `TutorialSteps`
};
struct CompleteTutorialResponseV4 : IImmediateCommand {
  OperationResult Result;
  bool Completed = false;
};

struct SkipTutorialRequestV4 : ICommand {};
struct SkipTutorialResponseV4 : IImmediateCommand {
  OperationResult Result;
  bool Completed = false;
};
