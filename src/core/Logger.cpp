#include "core/Logger.h"

#include "engine/Log.h"
#include "engine/device/DateTime.h"
#include "engine/scene/World.h"
#include "protocol/Command.h"

namespace {
void Write(LogLevel level, std::string_view message, const Object* context) {
  std::string line = Logger::GetTimestampedMessage(message);
  if (context) line += fmt::format(" ({})", context->Name());
  Log(level, line);
}
}  // namespace

void Logger::Log(std::string_view message, const Object* context) {
  Write(LogLevel::Info, message, context);
}
void Logger::LogWarning(std::string_view message, const Object* context) {
  Write(LogLevel::Warning, message, context);
}
void Logger::LogError(std::string_view message, const Object* context) {
  Write(LogLevel::Error, message, context);
}

std::string Logger::GetTimestamp() {
  const DateTime now = DateTime::Now();
  const DateTime::Parts parts = now.ToParts();
  const int64_t milliseconds = now.ticks / 10'000 % 1000;
  return fmt::format("[{:02}:{:02}:{:02}:{:03}][F({:04})]", parts.hour, parts.minute, parts.second,
                     milliseconds, World::Current().Time().frame);
}

std::string Logger::GetTimestampedMessage(std::string_view message) {
  return fmt::format("{} {}", GetTimestamp(), message);
}

bool Logger::ShouldLog(const AnyCommand& command) {
  return command && !command.Has(DoNotLog);
}
