#pragma once

#include <string>
#include <string_view>

class AnyCommand;
class Object;

/// The client's log lines: each begins with the local time and the frame, then a tag for its area
/// ("[NET]", "[CMD]", "[PRS]" ...), then the text.
class Logger {
 public:
  static void Log(std::string_view message, const Object* context = nullptr);
  static void LogWarning(std::string_view message, const Object* context = nullptr);
  static void LogError(std::string_view message, const Object* context = nullptr);

  /// "[09:41:07:023][F(0412)]"
  static std::string GetTimestamp();
  static std::string GetTimestampedMessage(std::string_view message);

  /// Whether lines tell of this command at all: not of the steady small talk with the server.
  static bool ShouldLog(const AnyCommand& command);
};
