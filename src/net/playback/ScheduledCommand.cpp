/*
 * Finds the sender for a command's run-time type; a command whose type has none registered is
 * dropped silently.
 */
#include "net/playback/ScheduledCommand.h"

#include <typeindex>

namespace {
// Registration runs during static initialisation, in no fixed order, so the map is made on first
// use.
auto& Senders() {
  static std::unordered_map<std::type_index, ScheduledCommands::Sender> senders;
  return senders;
}
}  // namespace

bool ScheduledCommands::Register(const std::type_info& command, Sender sender) {
  Senders()[command] = sender;
  return true;
}

void ScheduledCommands::Dispatch(GameEventDispatcher& bus, ScheduledCommand<>&& scheduled) {
  const auto sender = Senders().find(*scheduled.Command.Type()->cppType);
  if (sender != Senders().end()) sender->second(bus, std::move(scheduled));
}
