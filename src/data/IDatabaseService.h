#pragma once

#include <functional>
#include <vector>

#include "engine/Future.h"
#include "protocol/Command.h"

/// A service that holds the server's latest word on one kind of data. All of them are loaded
/// together when a session has begun, and emptied when the player logs out.
class IDatabaseService {
 public:
  virtual ~IDatabaseService() = default;

  /// Asks the server anew, and calls as soon as there are data at all.
  virtual void Request(std::function<void()> onResponse) = 0;
  virtual void Unload() = 0;
  /// What fills it, in the order in which to send it.
  virtual std::vector<AnyCommand> GetStartupCommands() = 0;
  /// Asks the server anew. Ends when there are data.
  virtual Future<bool> Load() = 0;
  virtual bool IsLoaded() const = 0;
};
