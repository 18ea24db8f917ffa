/*
 * Collects received messages per client, carries them through a log as JSON between two markers,
 * and plays them again. Writer and finder share one tag, so a block can be cut out of a longer
 * log. The order of the buffers matters: on playing, buffers and running players are paired by
 * position, not by client name. Messages stay text until then.
 */
#include "net/playback/CommandSession.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "net/playback/CommandScheduler.h"
#include "net/playback/Player.h"
#include "protocol/CommandConverter.h"

namespace {
constexpr std::string_view kMarkerTag = "CommandSessionData";

/// The session as it is written.
struct RecordedSession {
  // `CommandSession` keeps its buffers private; this struct lays them open to the JSON code.
  std::vector<CommandSession::CommandBuffer> _commandBuffers;
};
using CommandBuffer = CommandSession::CommandBuffer;

BOOST_DESCRIBE_STRUCT(RecordedSession, (), (_commandBuffers))
REGISTER_RECORD(RecordedSession);
}  // namespace
// Boost.Describe knows only the members named here, so a new field must join the list to be
// recorded.
BOOST_DESCRIBE_STRUCT(SerializeSafeCommand, (), (Json, ScheduledTime, DurationMs, ReceiveOrder))
BOOST_DESCRIBE_STRUCT(CommandSession::CommandBuffer, (), (ClientName, ReceivedCommands))
REGISTER_RECORD(SerializeSafeCommand);
REGISTER_RECORD(CommandSession::CommandBuffer);

void CommandSession::AddReceivedCommand(const std::string& clientName, std::string json,
                                        float scheduledTime, int durationMs, int receiveOrder) {
  auto buffer =
      std::find_if(_commandBuffers.begin(), _commandBuffers.end(),
                   [&](const CommandBuffer& each) { return each.ClientName == clientName; });
  // Inserting may move the vector's storage, hence the iterator is taken anew from `insert`.
  if (buffer == _commandBuffers.end()) buffer = _commandBuffers.insert(buffer, {clientName, {}});
  buffer->ReceivedCommands.push_back({std::move(json), scheduledTime, durationMs, receiveOrder});
}

bool CommandSession::HasMatch() const {
  // Searches the raw text for the quoted name, so nothing has to be converted.
  const auto beginsMatch = [](const SerializeSafeCommand& each) {
    return each.Json.find("\"MatchIdCommand\"") != std::string::npos;
  };
  return std::ranges::any_of(_commandBuffers, [&](const CommandBuffer& buffer) {
    return std::ranges::any_of(buffer.ReceivedCommands, beginsMatch);
  });
}

// One start serves all clients, which keeps the gaps between them: with first commands at 12.5 and
// 14, they end at 0 and 1.5. Each buffer's first command must be its earliest, as only the first
// ones are compared for the start.
void CommandSession::NormalizeScheduledTimes() {
  std::optional<float> start;
  bool inOrder = true;
  for (const CommandBuffer& buffer : _commandBuffers) {
    if (buffer.ReceivedCommands.empty()) continue;
    const float first = buffer.ReceivedCommands.front().ScheduledTime;
    start = std::min(first, start.value_or(first));
    if (std::any_of(
            buffer.ReceivedCommands.begin(), buffer.ReceivedCommands.end(),
            [first](const SerializeSafeCommand& each) { return each.ScheduledTime < first; })) {
      LogWarning(
          "Found command scheduled for earlier in the session than the first command received!");
      inOrder = false;
    }
  }
  if (!inOrder || !start) return;
  for (CommandBuffer& buffer : _commandBuffers) {
    for (SerializeSafeCommand& each : buffer.ReceivedCommands) {
      each.ScheduledTime = std::max(0.f, each.ScheduledTime - *start);
    }
  }
}

void CommandSession::LogCommandBuffers() const {
  LogInfo("<{0}>\n{1}\n</{0}>", kMarkerTag, ToJson(RecordedSession{_commandBuffers}));
}

CommandSession CommandSession::CreateFromJson(std::string_view json) {
  RecordedSession recorded;
  FromJson(json, recorded);
  CommandSession session;
  session._commandBuffers = std::move(recorded._commandBuffers);
  return session;
}

std::optional<CommandSession> CommandSession::FindLast(std::string_view log) {
  const std::string opening = fmt::format("<{}>\n", kMarkerTag);
  const size_t end = log.rfind(fmt::format("\n</{}>", kMarkerTag));
  // Looks backwards from the last closing marker, so a later block that was cut off before its end
  // is passed over.
  const size_t begin = log.rfind(opening, end);
  if (end == log.npos || begin == log.npos) return std::nullopt;
  // The opening's newline stays in, as JSON allows. With nothing between the markers, both share
  // that newline: 20 characters are left of the 21 in `opening`, and cutting all 21 would throw.
  return CreateFromJson(log.substr(begin, end - begin).substr(opening.size() - 1));
}

void CommandSession::Play() const {
  const std::vector<Player*> players = World::Current().FindAll<Player>();
  // Buffers without a player, and players without a buffer, are left out.
  for (size_t i = 0; i < _commandBuffers.size() && i < players.size(); ++i) {
    std::vector<ScheduledCommand<>> commands;
    for (const SerializeSafeCommand& each : _commandBuffers[i].ReceivedCommands) {
      ServerOriginatingHeader header;
      ScheduledCommand<> command;
      command.Command = CommandConverter::UnmarshalCommand(each.Json, header);
      if (!command.Command) {
        LogWarning("Failed to convert to ICommand:{}", each.Json);
        // One unreadable message doesn't stop the rest.
        continue;
      }
      command.ScheduledTime = each.ScheduledTime;
      command.DurationMs = each.DurationMs;
      command.ReceiveOrder = each.ReceiveOrder;
      command.Json = each.Json;
      commands.push_back(std::move(command));
    }
    players[i]->GetService<CommandScheduler>()->LoadCommands(std::move(commands));
  }
}
