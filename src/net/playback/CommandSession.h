#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// One recorded command.
struct SerializeSafeCommand {
  std::string Json;         ///< the message as it was received
  float ScheduledTime = 0;  ///< when it was due, in seconds
  int32_t DurationMs = 0;
  int32_t ReceiveOrder = 0;
};

/// All match commands that the game has received since its last scene, with their timing, so that a
/// developer can look at them or play them again. With several games in one process, each client
/// has a part of its own.
class CommandSession {
 public:
  struct CommandBuffer {
    std::string ClientName;
    std::vector<SerializeSafeCommand> ReceivedCommands;
  };

  void AddReceivedCommand(const std::string& clientName, std::string json, float scheduledTime,
                          int durationMs, int receiveOrder);
  void Clear() { _commandBuffers.clear(); }
  const std::vector<CommandBuffer>& Buffers() const { return _commandBuffers; }
  /// In the menu, too, some commands take their turn, but there is nothing to play.
  bool HasMatch() const;

  /// Makes the session start at 0. If one client's commands are out of order, all stay as they are.
  void NormalizeScheduledTimes();

  /// Writes the session into the log, from where `CreateFromJson` can read it.
  void LogCommandBuffers() const;
  static CommandSession CreateFromJson(std::string_view json);
  /// The last one that stands in a log.
  static std::optional<CommandSession> FindLast(std::string_view log);

  /// Plays it in the games that are running, the first client's part in the first.
  void Play() const;

 private:
  std::vector<CommandBuffer> _commandBuffers;
};
