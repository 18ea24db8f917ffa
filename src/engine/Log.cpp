#include "engine/Log.h"

#include <cstdio>
#include <mutex>

#include "engine/debug/LogHistory.h"

namespace {
// Held while a line is written: whoever takes its sink back may be sure that no thread is in it any
// more. A sink may log, too.
std::recursive_mutex sinkMutex;
LogSink currentSink;
}  // namespace

void SetLogSink(LogSink sink) {
  const std::scoped_lock lock(sinkMutex);
  currentSink = std::move(sink);
}

void Log(LogLevel level, std::string_view line) {
  LogHistory::Add(level, line);
  const std::scoped_lock lock(sinkMutex);
  if (currentSink) return currentSink(level, line);
  const char* mark = level == LogLevel::Info      ? ""
                     : level == LogLevel::Warning ? "warning: "
                                                  : "error: ";
  fmt::print(stderr, "{}{}\n", mark, line);
}
