#include "net/playback/CommandScheduler.h"

#include <algorithm>

#include "core/Logger.h"
#include "core/scenes/TrailerPlaying.h"
#include "engine/Log.h"
#include "engine/device/DateTime.h"
#include "net/NetworkedConnection.h"
#include "net/playback/CommandSession.h"
#include "net/playback/Player.h"
#include "net/presence/PresenceManager.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/Turns.h"
#include "protocol/session/SequencedCommand.h"
#include "protocol/session/Session.h"

namespace {
/// Enough to see the opponent's last move.
constexpr Seconds kLongestLookBack = 4;
/// How long before his turn a player's clock may come.
constexpr Seconds kClockAhead = 1;
/// Shared by all games of the process. None before the first command.
std::unique_ptr<CommandSession> _commandSession;
}  // namespace

void CommandScheduler::Initialize() {
  Listen(&CommandScheduler::OnTurnTimer);
  Listen(&CommandScheduler::OnPhase);
  Listen(&CommandScheduler::OnHeartbeat);
}

void CommandScheduler::EachFrame() {
  if (IsHidden()) Postpone(GetWorld().Time().delta);
  ReleaseDueCommands();
}

/// When the message that is being told came, or now, on `Time().realNow`.
Seconds CommandScheduler::CameAt() const {
  const auto* connection = GetService<NetworkedConnection>();
  return GetWorld().Time().realNow - (connection ? connection->MessageAge() : 0);
}

void CommandScheduler::OnTurnTimer(const SetPlayerTurnTimerCommand& timer) {
  _turnTimer.emplace(timer).DueAt = CameAt();
  _turnTimer->ScheduledTime = GetWorld().Time().now;
  // A clock that stands still needs no turn to be seen.
  if (timer.IsPaused) {
    DispatchEvent(*std::exchange(_turnTimer, {}));
    return;
  }
  SkipThePast();
  ReleaseDueCommands();
}

void CommandScheduler::OnPhase(const SetMatchPhaseCommand& phase) {
  _isPlayersTurn =
      phase.Phase == "Turn" && phase.CurrentPlayerId == GetService<Player>()->currentId;
}

// The server answers in order: all that he has missed has come by now.
void CommandScheduler::OnHeartbeat(const HeartbeatResponse&) {
  if (!std::exchange(_hearsWhatHeMissed, false)) return;
  _queueDueToEndAt = -1;  // others have seen it
  // In the opponent's turn he has time to see it, too, but not if it is the whole match.
  if (_turnTimer || !IsThere()) SkipThePast();
}

void CommandScheduler::SkipThePast() {
  // Others have seen most of it already; what is still new to them is new to him, too.
  const Seconds newToAll = std::max(_queueDueToEndAt - GetWorld().Time().realNow, 0.0);
  const Seconds behind = _queueDoneAtTime - GetWorld().Time().now - newToAll;
  if (behind <= kLongestLookBack) return;
  Postpone(kLongestLookBack - behind);
  // All that is late begins now: shown at its whole length, one would cover the other.
  for (ScheduledCommand<>& each : _scheduledCommands) {
    const Seconds late = std::max(GetWorld().Time().now - each.ScheduledTime, 0.0);
    each.DurationMs = std::max(each.DurationMs - int(late * 1000), 0);
    each.WasMissed = late > 0;
  }
}

void CommandScheduler::Postpone(Seconds by) {
  for (ScheduledCommand<>& each : _scheduledCommands) each.ScheduledTime += by;
  _queueDoneAtTime += by;
}

void CommandScheduler::EnqueueCommand(CommandWithSource received) {
  ScheduledCommand<> next;
  next.Command = std::move(received.Command);
  if (!next.Command) return;
  if (const SequencedCommand* sequenced = next.Command.As<SequencedCommand>()) {
    if (!sequenced->command_sequence_data || !sequenced->command_header) {
      return LogError("[CMD] dropped a SequencedCommand without its command or its data");
    }
    next.DurationMs = sequenced->command_sequence_data->duration;
    next.Command = AnyCommand(sequenced->command_header);
  }
  if (next.Command.As<GameOverCommandV2>()) SkipThePast();
  next.ScheduledTime = std::max(GetWorld().Time().now, _queueDoneAtTime);
  _queueDoneAtTime = next.ScheduledTime + next.DurationMs / 1000.0;
  next.DueAt = std::max(CameAt(), _queueDueToEndAt);
  _queueDueToEndAt = next.DueAt + next.DurationMs / 1000.0;
  next.ReceiveOrder = _receivedCount++;
  next.Timestamp = std::move(received.Timestamp);
  next.Json = std::move(received.Json);
  Record(next);
  _scheduledCommands.push_back(std::move(next));
  ReleaseDueCommands();
}

void CommandScheduler::Record(const ScheduledCommand<>& command) {
  if (!_commandSession) _commandSession = std::make_unique<CommandSession>();
  const auto* connection = GetService<NetworkedConnection>();
  if (!connection || command.Command.Has(IgnoredByCommandSession)) return;
  _commandSession->AddReceivedCommand(connection->ClientUserName(), command.Json,
                                      float(command.ScheduledTime), command.DurationMs,
                                      command.ReceiveOrder);
}

bool CommandScheduler::CanSchedule() const {
  return !IsHidden() && IsThere();
}

bool CommandScheduler::IsHidden() const {
  return TrailerPlaying || GetService<AssetLoader>()->IsCoveringScreen();
}

bool CommandScheduler::IsThere() const {
  if (GetService<SceneLoader>()->IsLoading()) return false;
  const auto* connection = GetService<NetworkedConnection>();
  if (connection && connection->IsConnecting()) return false;
  PresenceManager* presence = nullptr;
  return !ServiceLocator::I()->TryGet(this, presence) ||
         (!presence->IsTransitioning() && !presence->IsSettingOut());
}

// The loop asks anew each time: a listener may have cleared the queue, or left for another scene.
void CommandScheduler::ReleaseDueCommands() {
  while (!_scheduledCommands.empty() &&
         _scheduledCommands.front().ScheduledTime <= GetWorld().Time().now && CanSchedule()) {
    DequeueCommand();
  }
  if (!_turnTimer || !IsEmpty() || !CanSchedule()) return;
  // It names no player: the one who waits may hear the other's.
  if (_isPlayersTurn) {
    DispatchEvent(*std::exchange(_turnTimer, {}));
  } else if (GetWorld().Time().now - _turnTimer->ScheduledTime > kClockAhead) {
    _turnTimer.reset();
  }
}

void CommandScheduler::DequeueCommand() {
  ScheduledCommand<> next = std::move(_scheduledCommands.front());
  _scheduledCommands.pop_front();
  if (Logger::ShouldLog(next.Command)) LogInfo("[CMD] RCV: {})", next.Json);
  auto* bus = GetService<GameEventDispatcher>();
  if (!bus) return;
  next.Command.Dispatch(*bus);
  ScheduledCommands::Dispatch(*bus, std::move(next));
}

bool CommandScheduler::Holds(const std::type_info& type) const {
  return std::ranges::any_of(_scheduledCommands, [&](const ScheduledCommand<>& each) {
    return *each.Command.Type()->cppType == type;
  });
}

void CommandScheduler::CatchUp() {
  Postpone(std::min(GetWorld().Time().now - _queueDoneAtTime, 0.0));
}

void CommandScheduler::ClearQueue() {
  _scheduledCommands.clear();
  _turnTimer.reset();
  _queueDoneAtTime = -1;
  _queueDueToEndAt = -1;
  _loadedCommandSession = false;
}

void CommandScheduler::DropMatch() {
  std::deque<ScheduledCommand<>> answers;
  for (ScheduledCommand<>& each : _scheduledCommands) {
    if (!each.Command.Name().ends_with("Response")) continue;
    each.ScheduledTime = GetWorld().Time().now;
    answers.push_back(std::move(each));
  }
  ClearQueue();
  _scheduledCommands = std::move(answers);
}

void CommandScheduler::ClearCommandSession() {
  if (_commandSession) _commandSession->Clear();
}

void CommandScheduler::LogCommandHistory() {
  if (!_commandSession) return;
  _commandSession->NormalizeScheduledTimes();
  _commandSession->LogCommandBuffers();
}

const CommandSession* CommandScheduler::Recording() {
  return _commandSession.get();
}

std::string CommandScheduler::FormatScheduledTime(Seconds scheduledTime) const {
  const TimeSpan distance = TimeSpan::FromSeconds(scheduledTime - GetWorld().Time().now);
  return fmt::format("{} / {}", scheduledTime, (DateTime::Now() + distance).ToText());
}

void CommandScheduler::LoadCommands(std::vector<ScheduledCommand<>> commands) {
  _loadedCommandSession = true;
  std::stable_sort(commands.begin(), commands.end(),
                   [](const auto& a, const auto& b) { return a.ReceiveOrder < b.ReceiveOrder; });
  _scheduledCommands.clear();
  for (ScheduledCommand<>& each : commands) {
    EnqueueCommand({std::move(each.Command), std::move(each.Json), ""});
  }
}
