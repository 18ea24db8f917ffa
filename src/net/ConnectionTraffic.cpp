// What goes through the connection, both ways.

#include <algorithm>

#include "core/GameEventDispatcher.h"
#include "core/Logger.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "net/NetworkedConnection.h"
#include "net/playback/CommandScheduler.h"
#include "net/playback/Player.h"
#include "protocol/CommandConverter.h"
#include "protocol/NetworkMessageException.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/PlayerActions.h"

namespace {
// Gives a future that has already failed, so a caller handles a refusal just like a send that went
// wrong.
Future<void> Refuse(NetworkMessageException::ExceptionType reason) {
  Promise<void> refused;
  refused.Fail(NetworkMessageException(reason).what());
  return refused.GetFuture();
}

/// In any other turn the server does nothing with it, so it may come twice.
bool NamesTurn(const AnyCommand& move) {
  return move.As<MoveCardCommand>() || move.As<PassTurnCommand>() || move.As<SelectSlotCommand>();
}
}  // namespace

// Moves don't warn because they stay in `_waiting` for the next session; other commands can opt
// out by attribute. `ResetConnection` asks the same question about the commands it loses.
bool NetworkedConnection::WarnsPlayer(const AnyCommand& command) {
  return !command.Has(QueuedForInGameReconnect) && !command.Has(DoesNotTriggerConnectionWarning);
}

void NetworkedConnection::SendCommand(const AnyCommand& command,
                                      std::function<void()> inOnSendFailure,
                                      std::function<void()> inOnSendSuccess) {
  // The callbacks may come late, so they are dropped if the connection is gone by then. What they
  // throw ends here in the log.
  SendCommandTask(command).Then([connection = Ref<NetworkedConnection>(*this),
                                 failure = std::move(inOnSendFailure),
                                 success = std::move(inOnSendSuccess)](const Future<void>& sent) {
    const std::function<void()>& callback = sent.Succeeded() ? success : failure;
    if (!callback || !connection) return;
    try {
      callback();
    } catch (const std::exception& error) {
      LogError("[NET] after sending a command: {}", error.what());
    }
  });
}

Future<void> NetworkedConnection::SendCommandTask(const AnyCommand& command) {
  if (!command) {
    LogError("Null command passed to SendWebSocketMessage");
    Promise<void> done;
    // An empty command counts as sent; as a failure it would keep `SendCommandUntilSuccess` trying
    // forever.
    done.Complete();
    return done.GetFuture();
  }
  const bool isMove = command.Has(QueuedForInGameReconnect);
  // A move is kept before anything can refuse it, so it survives even when the returned future
  // fails. It leaves the list when its delivery is certain enough, or when the match makes it
  // pointless.
  if (isMove) _waiting.push_back({command});

  if (HasAlerts()) {
    LogWarning("[NET] Cannot send while HasAlerts=true; command {}", command.Name());
    if (WarnsPlayer(command)) ShowAlertPopups();
    return Refuse(NetworkMessageException::ExceptionType::AlertsPresent);
  }
  // Accepted is enough, ready isn't needed: `SendWaiting` and the start-up requests come through
  // here before `SetReady(true)`.
  if (IsAccepted()) return Transmit(command);
  // Until the server knows who we are, it wouldn't know what to do with it.
  if (isMove || State() != LineState::Coming) {
    LogWarning("[NET] Attempting to send on null webSocket; command {}", command.Name());
    return Refuse(NetworkMessageException::ExceptionType::NullSocket);
  }
  LogWarning("[NET][CMD] Deferred socket send! {} sending: {}",
             EnumName(GetService<Player>()->currentId), command.Name());
  // The caller's future hangs on this entry: `SendWaiting` passes the result of the later send on
  // to it, and `ResetConnection` fails it.
  _waiting.push_back({command});
  return _waiting.back().sent.GetFuture();
}

// Sends without asking whether there is a session, which the session request itself depends on.
// For a move it also does the bookkeeping in `_waiting` once the socket has taken it.
Future<void> NetworkedConnection::Transmit(const AnyCommand& command) {
  if (Logger::ShouldLog(command)) LogInfo("[CMD] SND: {}", command.Name());
  Future<void> sent = _websocket->Send(CommandConverter::MarshalCommand(command));
  if (!command.Has(QueuedForInGameReconnect)) return sent;
  sent.Then([connection = Ref<NetworkedConnection>(*this), command](const Future<void>& end) {
    if (!connection || !end.Succeeded()) return;
    // A move that names no turn could count twice if repeated, so it goes as soon as the socket
    // has it. One that names its turn stays, marked with the time, until a heartbeat answer shows
    // that it has arrived.
    if (!NamesTurn(command)) return void(connection->Withdraw(command));
    for (Waiting& each : connection->_waiting) {
      if (each.command.Record() == command.Record()) each.taken = connection->GetWorld().Time().now;
    }
  });
  return sent;
}

// False means that the command was no longer waiting, for example because it had already been
// sent.
bool NetworkedConnection::Withdraw(const AnyCommand& command) {
  const auto found = std::ranges::find(_waiting, command.Record(),
                                       [](const Waiting& each) { return each.command.Record(); });
  if (found == _waiting.end()) return false;
  const Waiting withdrawn = std::move(*found);  // whoever hears of it may send something else
  _waiting.erase(found);
  return true;
}

// Waits until the connection has settled, tries, and rests between tries; it ends only with a
// successful send. The command is taken by value because the routine outlives the caller's
// argument.
Task NetworkedConnection::SendCommandUntilSuccess(AnyCommand command, int retryIntervalMs) {
  bool displayPopUp = true;
  while (true) {
    co_await Settled();
    if (IsNetworkAndServerReachable(displayPopUp)) {
      const Future<void> sent = co_await SendCommandTask(command);
      if (sent.Succeeded()) co_return;
    } else {
      // The alert is asked for in the first unreachable round only, or it would return after each
      // interval.
      displayPopUp = false;
    }
    // Dividing by a double keeps fractions: 500 ms become 0.5 s, not 0.
    co_await Pause(retryIntervalMs / 1000.0);
  }
}

// Needs `_sessionStart` to be set, so it may run only after `StartSession` has succeeded.
void NetworkedConnection::SendWaiting() {
  // Moves belong to the match in which they were made.
  if (!_sessionStart->RejoinMatch || HasPlayedElsewhere()) {
    std::erase_if(_waiting, std::mem_fn(&Waiting::IsMove));
  }
  if (const auto moves = std::ranges::count_if(_waiting, &Waiting::IsMove)) {
    LogInfo("[NET] Sending {} Queued In-Game Reconnect Commands", moves);
  }
  // The list is emptied first, because `SendCommandTask` puts each move back into it; growing the
  // list while walking through it would break the loop.
  for (Waiting& each : std::exchange(_waiting, {})) {
    if (each.IsMove()) {
      LogInfo("[NET] Sending Queued In-Game Reconnect Command: {}:{}", each.command.Name(),
              each.command.ToJson());
    }
    SendCommandTask(each.command)
        .Then([sent =
                   std::make_shared<Promise<void>>(std::move(each.sent))](const Future<void>& end) {
          end.Succeeded() ? sent->Complete() : sent->Fail(end.Error());
        });
  }
}

void NetworkedConnection::Receive(std::string_view message) {
  // Counted before anything is dropped, so unreadable messages and those that come while quitting
  // are included.
  DownNetTrafficSizeBytes += double(message.size());
  if (_quitting) return;
  ServerOriginatingHeader header;
  AnyCommand command = CommandConverter::UnmarshalCommand(message, header);
  if (!command) return;
  // Done on arrival and not when the queue gets to the command: a reconnection in between would
  // otherwise send moves that the server has already dealt with.
  ForgetMovesBefore(command);
  if (!command.Has(IsImmediate)) {
    GetService<CommandScheduler>()->EnqueueCommand(
        {std::move(command), std::string(message), Logger::GetTimestamp()});
    if (header.syncId > 0) LastSyncId = header.syncId;
    return;
  }
  // Stored before the dispatch: some listeners send at once, which needs an accepted session.
  if (const auto* answer = command.As<SessionStartResponse>()) {
    // Storing this refusal would replace the accepted answer and make a running session look
    // refused.
    if (IsAccepted() && !answer->Error.empty()) {
      return LogWarning("[NET] Ignoring a refusal of the session that has begun: {}",
                        answer->Error);
    }
    // A refusal is stored too, because `StartSession` waits for any answer and then reads its
    // error.
    _sessionStart = *answer;
    if (IsAccepted()) {
      _sessionId = header.SessionId;
      _attempts.Accepted();
    }
  }
  if (Logger::ShouldLog(command)) LogInfo("[CMD] RCV: {}", header.command_type);
  command.Dispatch(*GetService<GameEventDispatcher>());
}

void NetworkedConnection::ForgetMovesBefore(const AnyCommand& command) {
  // Turns are counted anew in each match.
  const auto* match = command.As<MatchIdCommand>();
  // The exchange stores the new match as it compares: with 7 stored, a command for match 8 gives
  // true, and the next one for 8 gives false.
  const bool isOther = match && std::exchange(_match, match->MatchId) != match->MatchId;
  const bool isOver = isOther || command.As<GameOverCommandV2>();
  // If the server has put the card anywhere, maybe back into the hand, it has heard of the move.
  const auto* moved = command.As<MoveCardCommand>();
  std::erase_if(_waiting, [&](const Waiting& each) {
    const auto* move = each.command.As<MoveCardCommand>();
    return (isOver && NamesTurn(each.command)) ||
           (moved && move && move->card_id == moved->card_id);
  });
}

// Returns whether there is a reason for an alert, even if its pop-up was already open and no new
// one appears.
bool NetworkedConnection::ShowAlertPopups() {
  const eAlertType alert = currentAlert();
  _alerts.Show(alert, _attempts.Trouble().value_or(""));
  return alert != eAlertType::None;
}

bool NetworkedConnection::IsNetworkReachable(bool displayPopUp) {
  const bool reachable = HasNetwork();
  if (!reachable && displayPopUp) DisplayNetworkError();
  return reachable;
}

bool NetworkedConnection::IsNetworkAndServerReachable(bool displayPopUp) {
  const LineState state = State();
  // Coming counts as reachable because commands other than moves are then queued rather than
  // refused.
  if (state == LineState::Ready || state == LineState::Coming) return true;
  if (displayPopUp) ShowAlertPopups();
  return false;
}
