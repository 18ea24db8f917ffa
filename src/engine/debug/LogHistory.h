#pragma once

#include <string>
#include <vector>

#include "engine/Log.h"

/// The last lines of the log, from all threads, for the debug panel's console.
namespace LogHistory {
struct Line {
  LogLevel level;
  std::string text;
};

void Add(LogLevel level, std::string_view text);
/// The oldest first.
std::vector<Line> Lines();
void Clear();
/// Since the program began.
uint64_t ErrorCount();
}  // namespace LogHistory
