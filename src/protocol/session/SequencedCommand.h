#pragma once

#include <cstdint>
#include <optional>

#include "protocol/Command.h"

// In milliseconds.
struct CommandSequenceData {
  int32_t delay = 0;     ///< the client doesn't use it
  int32_t duration = 0;  ///< how long the next command has to wait
};

/// A command of the match that takes its time: the ones after it come when it has been seen.
struct SequencedCommand : ICommand {
  std::optional<CommandSequenceData> command_sequence_data;
  AnyCommand command_header;
};
