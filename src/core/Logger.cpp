/*
 * Puts the time and the frame number in front of log lines, and decides which commands are logged.
 */
#include "core/Logger.h"

#include "engine/LogOutput.h"
#include "engine/device/DateTime.h"
#include "engine/scene/World.h"
#include "protocol/Command.h"

void Logger::StampLines() {
  SetLogSink([](LogLevel level, std::string_view line) {
    // Only the main thread may ask for the frame.
    PrintLogLine(level, MainThread::IsCurrent() ? GetTimestampedMessage(line) : std::string(line));
  });
}

std::string Logger::GetTimestamp() {
  const DateTime now = DateTime::Now();
  const DateTime::Parts parts = now.ToParts();
  // A tick is 100 nanoseconds, so 10,000 make a millisecond: 12,340,000 ticks are 1,234 ms, of
  // which 234 are shown.
  const int64_t milliseconds = now.ticks / 10'000 % 1000;
  return fmt::format("[{:02}:{:02}:{:02}:{:03}][F({:04})]", parts.hour, parts.minute, parts.second,
                     milliseconds, World::Current().Time().frame);
}

std::string Logger::GetTimestampedMessage(std::string_view message) {
  return fmt::format("{} {}", GetTimestamp(), message);
}

bool Logger::ShouldLog(const AnyCommand& command) {
  // An empty command isn't logged either.
  return command && !command.Has(DoNotLog);
}
