#pragma once

#include <string>
#include <string_view>

class AnyCommand;

/// How the client's log looks. Lines are written with `LogInfo`, `LogWarning` and `LogError`
/// (`engine/Log.h`), and begin with a tag for their area: "[NET]", "[CMD]", "[PRS]" ...
class Logger {
 public:
  /// From now on each line on standard error begins with the local time and the frame. Needs the
  /// `World`: `SetLogSink({})` ends it.
  static void StampLines();

  /// "[09:41:07:023][F(0412)]"
  static std::string GetTimestamp();
  static std::string GetTimestampedMessage(std::string_view message);

  /// Whether this command is logged at all: the steady small talk with the server isn't.
  static bool ShouldLog(const AnyCommand& command);
};
