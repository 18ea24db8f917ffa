#include "engine/Log.h"

#include <cstdio>
#include <mutex>

namespace {
std::mutex sinkMutex;
LogSink currentSink;
}  // namespace

void SetLogSink(LogSink sink) {
  std::scoped_lock lock(sinkMutex);
  currentSink = std::move(sink);
}

void Log(LogLevel level, std::string_view line) {
  LogSink sink;
  {
    std::scoped_lock lock(sinkMutex);
    sink = currentSink;
  }
  if (sink) return sink(level, line);
  const char* mark = level == LogLevel::Info ? "" : level == LogLevel::Warning ? "warning: " : "error: ";
  fmt::print(stderr, "{}{}\n", mark, line);
}
