#include "engine/debug/LogHistory.h"

#include <atomic>
#include <deque>
#include <mutex>

namespace LogHistory {
namespace {
constexpr size_t kMostLines = 300;
// A broken message of the server's may be as long as it likes.
constexpr size_t kLongestLine = 2000;

struct History {
  std::mutex mutex;
  std::deque<Line> lines;
  std::atomic<uint64_t> errors = 0;
};

History& TheHistory() {
  // Never destroyed: other threads may log while the program ends.
  static History& history = *new History;
  return history;
}
}  // namespace

void Add(LogLevel level, std::string_view text) {
  History& history = TheHistory();
  const std::scoped_lock lock(history.mutex);
  if (history.lines.size() == kMostLines) history.lines.pop_front();
  history.lines.push_back({level, std::string(text.substr(0, kLongestLine))});
  if (level == LogLevel::Error) ++history.errors;
}

std::vector<Line> Lines() {
  History& history = TheHistory();
  const std::scoped_lock lock(history.mutex);
  return {history.lines.begin(), history.lines.end()};
}

void Clear() {
  History& history = TheHistory();
  const std::scoped_lock lock(history.mutex);
  history.lines.clear();
}

uint64_t ErrorCount() {
  return TheHistory().errors;
}
}  // namespace LogHistory
