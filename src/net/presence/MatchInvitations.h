#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/ServiceLocator.h"
#include "engine/scene/Task.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/lobby/MatchInvitation.h"

struct GameModeSelectedCommand;
struct PlayerLogOut;
struct RestoreInvitationCommand;

/// Keeps the one invitation to a friend match that the player has sent or got, until its match
/// begins, somebody calls it off, or its time is over. Two players and the server tell each other
/// with one message what has become of it.
///
/// An invitation that the player has sent or accepted is a place where he waits: when he goes
/// anywhere but into its match, it is withdrawn. One that he hasn't answered yet goes with him.
class MatchInvitations : public Component, public IContainerService {
 public:
  void Initialize() override;

  /// Null: none.
  const MatchInvitationUserMessage* Current() const { return _current ? &*_current : nullptr; }
  /// Whether the player has sent it himself.
  bool IsSender(const MatchInvitation& invitation) const;

  void Send(const PlayerInfoAndStats& invited, MatchPreferences preferences);
  /// For the answer, the player's or his friend's. It runs on while the game is closed.
  Seconds TimeLeftFor(const MatchInvitation& invitation) const;
  // These do nothing for any other invitation than the current one.
  void Accept(const MatchInvitationUserMessage& message);
  void Reject(const MatchInvitationUserMessage& message);
  void Cancel(const MatchInvitationUserMessage& message);
  /// He has sent or accepted it, and waits for its match.
  bool IsWaiting() const;
  /// Why he doesn't wait any more for the answer to this one: his friend doesn't want to. Otherwise
  /// it has failed.
  bool WasDeclined(const MatchInvitation& invitation) const;
  /// Rejected or cancelled, whichever is the player's to say.
  void Withdraw();
  /// The player goes elsewhere.
  void StopWaiting();
  /// The server believes that the player still waits for his friend, but he has called it off while
  /// nobody could hear it.
  bool IsCalledOff() const { return !_current && !_calledOff.empty(); }
  /// Without a word to the other player.
  void Forget();
  /// The same, and its notice goes. The server tells again what still holds.
  void HearAnew();

  /// When it runs out, the invitation is withdrawn, and `onComplete` called, maybe when the caller
  /// is gone. 0 seconds until the warning: there is none.
  void StartTimeout(Seconds duration, Seconds secondsUntilWarning,
                    std::function<void()> onComplete);
  void StopTimeout() { _timeout.Stop(); }

 private:
  void OnMatchInvitationUserMessage(const MatchInvitationUserMessage& message);
  void OnRestoreInvitationCommand(const RestoreInvitationCommand& command);
  void OnGameModeSelected(const GameModeSelectedCommand& command);
  void OnPlayerLogOut(const PlayerLogOut& event);

  bool IsCurrent(const MatchInvitationUserMessage& message) const;
  /// The player's last word on it.
  void Answer(const MatchInvitationUserMessage& message, InvitationState answer);
  /// Its time begins, unless it has before.
  void KeepTime(const MatchInvitation& invitation);
  Task HearOnceThere(MatchInvitationUserMessage message);
  void TellThatItFailed();
  Task Timeout(Seconds duration, Seconds secondsUntilWarning, std::function<void()> onComplete);
  /// 0 before the server has said it.
  int32_t LocalPlayerId() const;
  /// If the player has to bring one.
  bool HasDeckFor(GameMode mode) const;

  std::optional<MatchInvitationUserMessage> _current;
  std::string _calledOff;  // the Uuid of the last one that the player has cancelled or rejected
  TaskHandle _timeout;
};
