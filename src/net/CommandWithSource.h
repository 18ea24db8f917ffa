#pragma once

#include <string>

#include "protocol/Command.h"

/// A received command on its way into the match's queue.
struct CommandWithSource {
  AnyCommand Command;
  std::string Json;       ///< the whole message
  std::string Timestamp;  ///< of its arrival, as log lines have it
};
