#include "engine/Log.h"

#include <cstdio>
#include <mutex>

#include "engine/LogOutput.h"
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
  PrintLogLine(level, line);
}

void PrintLogLine(LogLevel level, std::string_view line) {
  const char* mark = level == LogLevel::Info      ? ""
                     : level == LogLevel::Warning ? "warning: "
                                                  : "error: ";
  const std::string text = fmt::format("{}{}\n", mark, line);
  std::fwrite(text.data(), 1, text.size(), stderr);  // `fmt::print` would throw
}
