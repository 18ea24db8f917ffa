#pragma once

#include <fmt/format.h>

#include <functional>
#include <string>
#include <string_view>

/// One line for each thing worth knowing, written by whoever knows most about it. The game's own
/// logger takes the lines over with `SetLogSink`; until then they go to standard error.
enum class LogLevel { Info, Warning, Error };

void Log(LogLevel level, std::string_view line);

/// Gets every line, from any thread. An empty sink restores standard error.
using LogSink = std::function<void(LogLevel, std::string_view line)>;
void SetLogSink(LogSink sink);

template <class... Args>
void LogInfo(fmt::format_string<Args...> format, Args&&... args) {
  Log(LogLevel::Info, fmt::format(format, std::forward<Args>(args)...));
}

template <class... Args>
void LogWarning(fmt::format_string<Args...> format, Args&&... args) {
  Log(LogLevel::Warning, fmt::format(format, std::forward<Args>(args)...));
}

template <class... Args>
void LogError(fmt::format_string<Args...> format, Args&&... args) {
  Log(LogLevel::Error, fmt::format(format, std::forward<Args>(args)...));
}
