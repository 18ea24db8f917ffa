#pragma once

#include <algorithm>
#include <string>

#include "core/GameEventDispatcher.h"
#include "protocol/Command.h"

/// A command of the match that has got its time: it is shown from `ScheduledTime` on, for
/// `DurationMs`, and whatever animates it keeps to that. Views listen to it by the command's type,
/// such as `ScheduledCommand<SetRoundNumCommand>`; `ScheduledCommand<>` holds any command.
template <class T = void>
struct ScheduledCommand;

template <>
struct ScheduledCommand<void> {
  AnyCommand Command;
  int DurationMs = 0;
  Seconds ScheduledTime = 0;  ///< on the game's clock
  /// When the server thinks that it is shown, on `Time().realNow`. In the background and behind a
  /// loading screen the queue waits, but the server's clocks don't.
  Seconds DueAt = 0;
  /// Its time went by while he was away, as in another app: it isn't shown at length any more.
  bool WasMissed = false;
  int ReceiveOrder = 0;
  std::string Timestamp;  ///< of its arrival, as log lines have it
  std::string Json;       ///< the message

  float DurationS() const { return float(DurationMs) / 1000; }
  /// What is left of the countdown that it starts, in seconds: some has passed already when it
  /// comes while the player is in another app.
  float TimeLeft(int countdownMs, Seconds realNow) const {
    return float(std::max(DueAt + countdownMs / 1000.0 - realNow, 0.0));
  }
};

/// Parts of the game make one themselves, too, for an animation that no message has asked for.
template <class T>
struct ScheduledCommand : ScheduledCommand<void> {
  ScheduledCommand() = default;
  explicit ScheduledCommand(T command, int durationMs = 0) {
    Command = std::move(command);
    DurationMs = durationMs;
  }

  /// Null when there is none.
  const T* TCommand() const { return Command.As<T>(); }
  const T* operator->() const { return TCommand(); }

 private:
  static void Send(GameEventDispatcher& bus, ScheduledCommand<void>&& scheduled) {
    ScheduledCommand typed;
    static_cast<ScheduledCommand<void>&>(typed) = std::move(scheduled);
    bus.Dispatch(typed);
  }

  static const bool _registered;
  // Naming it here registers every type that somebody in the program listens to.
  template <const bool*>
  struct Mention {};
  using Registration = Mention<&_registered>;
};

/// The way from a command whose type is known only at run time to the listeners of its scheduled
/// form.
namespace ScheduledCommands {
using Sender = void (*)(GameEventDispatcher& bus, ScheduledCommand<>&& scheduled);
bool Register(const std::type_info& command, Sender sender);
void Dispatch(GameEventDispatcher& bus, ScheduledCommand<>&& scheduled);
}  // namespace ScheduledCommands

template <class T>
const bool ScheduledCommand<T>::_registered = ScheduledCommands::Register(typeid(T), Send);

/// A command that is offered to several listeners, of which one takes it and says so.
template <class T>
struct ConsumableCommand {
  T TCommand;
  mutable bool Consumed = false;
};
