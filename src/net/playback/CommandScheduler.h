#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "net/CommandWithSource.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/match/Turns.h"

class CommandSession;
struct HeartbeatResponse;

/// Gives the match its pace. The server sends its commands as fast as it can; here each waits until
/// the one before it has been seen, and all of them wait while a scene loads, the connection is
/// being made or the player sets out for another match. Behind the first start's trailer, and
/// behind a download that covers the screen, time stands still: the match begins when it can be
/// seen. Once the player's turn has a clock that runs, or the match is over, he waits no longer for
/// what he has missed in another app. A command whose time has come is told twice: as itself, for
/// whatever keeps the state, then as `ScheduledCommand`, for whatever animates it. The turn's clock
/// overtakes them as itself, but as `ScheduledCommand` it comes when the player's turn is on the
/// screen, and not at all when it is the opponent's; one that stands still comes at once.
class CommandScheduler : public Component, public IContainerService {
 public:
  void Initialize() override;
  void EachFrame() override;

  void EnqueueCommand(CommandWithSource received);
  bool CanSchedule() const;
  bool IsEmpty() const { return _scheduledCommands.empty(); }
  /// Whether a command of this type has come and waits.
  bool Holds(const std::type_info& type) const;
  /// He comes back to his match. Others have already seen what he is told until the next heartbeat.
  void HearWhatHeMissed() { _hearsWhatHeMissed = true; }
  bool HearsWhatHeMissed() const { return _hearsWhatHeMissed; }
  /// All that has come happens at once.
  void CatchUp();
  /// What still waits is never shown.
  void ClearQueue();
  /// The same for what a match had to show. Answers to the player's requests take their turn here,
  /// too; they are still told.
  void DropMatch();

  // The developers' recording of all received commands, one for the whole process.
  static void ClearCommandSession();
  static void LogCommandHistory();
  /// Null before the first command.
  static const CommandSession* Recording();
  /// "12.5 / 2026-12-24T18:30:00...": on the game's clock and on the wall's.
  std::string FormatScheduledTime(Seconds scheduledTime) const;
  /// Plays commands again in the order of their receipt, with their own durations.
  void LoadCommands(std::vector<ScheduledCommand<>> commands);
  /// What is played has happened already: no server hears the player's moves. Until the queue is
  /// cleared.
  bool IsReplaying() const { return _loadedCommandSession; }

 private:
  void OnTurnTimer(const SetPlayerTurnTimerCommand& timer);
  void OnPhase(const SetMatchPhaseCommand& phase);
  void OnHeartbeat(const HeartbeatResponse& response);
  /// What he has missed, but for its last few seconds.
  void SkipThePast();
  void Postpone(Seconds by);
  Seconds CameAt() const;
  bool IsHidden() const;
  bool IsThere() const;
  void ReleaseDueCommands();
  void DequeueCommand();
  void Record(const ScheduledCommand<>& command);

  std::deque<ScheduledCommand<>> _scheduledCommands;
  std::optional<ScheduledCommand<SetPlayerTurnTimerCommand>> _turnTimer;
  Seconds _queueDoneAtTime = -1;
  Seconds _queueDueToEndAt = -1;  // on `Time().realNow`
  bool _isPlayersTurn = false;
  bool _hearsWhatHeMissed = false;
  int _receivedCount = 0;
  bool _loadedCommandSession = false;
};
