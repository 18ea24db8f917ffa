/*
 * Follows one invitation, kept in _current, from its making to its end. The player's steps come in
 * through Send, Accept, Reject and Cancel, the other side's through OnMatchInvitationUserMessage.
 * Sending and accepting go out by way of PresenceManager, refusals as commands of their own.
 * _calledOff outlives _current, so that a late repeat from the server can be refused unseen, and
 * the start time lies apart from both in AppState. Forget empties _current and stops the timeout,
 * so whatever is needed of the invitation must be read before it.
 */
#include "net/presence/MatchInvitations.h"

#include <algorithm>
#include <charconv>

#include "core/GameEventDispatcher.h"
#include "core/ShowPopup.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/SceneLoader.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Log.h"
#include "engine/device/Crypto.h"
#include "engine/device/DateTime.h"
#include "net/NetworkedConnection.h"
#include "net/presence/InvitingPlayer.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/session/ConnectionEvents.h"

void MatchInvitations::Initialize() {
  Listen(&MatchInvitations::OnMatchInvitationUserMessage);
  Listen(&MatchInvitations::OnRestoreInvitationCommand);
  Listen(&MatchInvitations::OnGameModeSelected);
  Listen(&MatchInvitations::OnPlayerLogOut);
}

int32_t MatchInvitations::LocalPlayerId() const {
  const auto* player = GetObject().Root().Get<ILocalPlayer>();
  return player ? int32_t(player->LocalPlayerInfo().PlayerId) : 0;
}

bool MatchInvitations::IsSender(const MatchInvitation& invitation) const {
  return invitation.SenderPlayerId == LocalPlayerId();
}

bool MatchInvitations::IsCurrent(const MatchInvitationUserMessage& message) const {
  return _current && _current->Uuid == message.Uuid;
}

void MatchInvitations::Forget() {
  _current.reset();
  StopTimeout();
}

// Listeners are told after Forget, when Current() is null already. _calledOff stays as it was, so
// the same Uuid can be taken again when the server repeats it, and KeepTime then leaves its first
// start time alone.
void MatchInvitations::HearAnew() {
  if (!_current) return;
  ReceivedMatchInvitationUserMessage over{.Message = *_current};
  over.Message.State = InvitationState::Canceled;
  Forget();
  DispatchEvent(over);
}

// What the player does.

void MatchInvitations::Send(const PlayerInfoAndStats& invited, MatchPreferences preferences) {
  // A second tap, while the first leads to the waiting screen.
  if (_current && IsSender(*_current)) return;
  if (!HasDeckFor(preferences.GameMode)) return;
  preferences.GameType = GameType::FriendMatch;
  MatchInvitationUserMessage invitation;
  invitation.Uuid = NewGuid();
  invitation.SenderPlayerId = LocalPlayerId();
  invitation.TargetPlayerId = int32_t(invited.PlayerId);
  if (const auto* player = GetObject().Root().Get<ILocalPlayer>()) {
    invitation.InviterInfo = player->LocalPlayerInfo();
  }
  invitation.Preferences = preferences;
  Forget();
  _calledOff.clear();
  KeepTime(invitation);
  GetService<PresenceManager>()->PlayGame(invitation);
  // Only now: whoever sets out stops waiting where he was.
  _current = invitation;
}

// The kept text is the Uuid, a blank and the UTC second of the start. If the whole were 30 and the
// text said 1000, 18 would be left at 1012 and 0 from 1030 on. With the clock set back to 990 the
// clamp gives 30, not 40. Text about another invitation, or without a number, leaves the whole
// time.
Seconds MatchInvitations::TimeLeftFor(const MatchInvitation& invitation) const {
  const Seconds whole = IsSender(invitation) ? PresenceManager::KInviteSendDuration
                                             : PresenceManager::KInviteReceiveDuration;
  const std::string kept = GetService<AppState>()->GetStateVariable(StateKeys::kInvitation, "");
  const size_t blank = kept.find(' ');
  int64_t when = 0;
  if (blank == std::string::npos || kept.substr(0, blank) != invitation.Uuid ||
      std::from_chars(kept.data() + blank + 1, kept.data() + kept.size(), when).ec != std::errc()) {
    return whole;
  }
  return std::clamp(whole - Seconds(DateTime::UtcNow().ToUnixSeconds() - when), 0., whole);
}

void MatchInvitations::KeepTime(const MatchInvitation& invitation) {
  auto* state = GetService<AppState>();
  // The server tells it again after a restart.
  const std::string known = state->GetStateVariable(StateKeys::kInvitation, "");
  // The blank is compared too, so that a longer Uuid beginning with this one doesn't match.
  // Writing again would restart the time at each repeat.
  if (known.starts_with(invitation.Uuid + " ")) return;
  state->SetStateVariable(StateKeys::kInvitation, fmt::format("{} {}", invitation.Uuid,
                                                              DateTime::UtcNow().ToUnixSeconds()));
}

void MatchInvitations::Accept(const MatchInvitationUserMessage& message) {
  if (!IsCurrent(message)) return;
  if (!HasDeckFor(_current->Preferences.GameMode)) return Reject(message);
  // A copy, so that _current stays unaccepted until PlayGame returns: StopWaiting, which
  // Transition calls, would take an accepted invitation for one to withdraw, and reject it.
  MatchInvitationUserMessage accepted = *_current;
  accepted.State = InvitationState::Accepted;
  GetService<PresenceManager>()->PlayGame(accepted);
  _current = accepted;
  StopTimeout();
}

bool MatchInvitations::HasDeckFor(GameMode mode) const {
  auto* decks = GetObject().Root().Get<IDeckValidation>();
  return mode != GameMode::Constructed || !decks || decks->PreMatchDeckValidation();
}

void MatchInvitations::Reject(const MatchInvitationUserMessage& message) {
  Answer(message, InvitationState::Rejected);
}
void MatchInvitations::Cancel(const MatchInvitationUserMessage& message) {
  Answer(message, InvitationState::Canceled);
}

// Sends the kept invitation with its new state, not the argument. The argument may be _current
// itself, as when Withdraw calls, so it mustn't be read after Forget.
void MatchInvitations::Answer(const MatchInvitationUserMessage& message, InvitationState answer) {
  if (!IsCurrent(message)) return;
  _current->State = answer;
  _calledOff = _current->Uuid;
  GetService<NetworkedConnection>()->SendCommand(*_current);
  Forget();
}

void MatchInvitations::Withdraw() {
  if (!_current) return;
  if (IsSender(*_current)) return Cancel(*_current);
  if (_current->TargetPlayerId == LocalPlayerId()) return Reject(*_current);
  LogError("[PRS] Local player ID didn't match sender or target IDs.");
  Forget();
}

bool MatchInvitations::IsWaiting() const {
  // The sender waits from the start, the invited player once he has accepted. A failed invitation
  // may still lie in _current, but nothing comes of it.
  return _current && _current->State != InvitationState::Failed &&
         (IsSender(*_current) || _current->State == InvitationState::Accepted);
}

bool MatchInvitations::WasDeclined(const MatchInvitation& invitation) const {
  // A rejection ends in Cancel, which empties _current, while a failure stays there as Failed;
  // that leftover tells the two apart.
  return IsSender(invitation) && !(_current && _current->State == InvitationState::Failed);
}

void MatchInvitations::StopWaiting() {
  if (IsWaiting()) Withdraw();
  // Whoever leaves won't press the button of the notice that tells of it.
  if (_current && _current->State == InvitationState::Failed) Forget();
}

// What the other player does.

void MatchInvitations::OnMatchInvitationUserMessage(const MatchInvitationUserMessage& message) {
  // What the player has done himself comes back, too.
  const bool isSender = IsSender(message);
  const bool isTarget = LocalPlayerId() == message.TargetPlayerId;
  const bool isCurrent = IsCurrent(message);
  const bool isBadNews = message.State == InvitationState::Failed ||
                         (message.State == InvitationState::Rejected && !isTarget) ||
                         (message.State == InvitationState::Canceled && !isSender && IsWaiting());
  // Put off until the new scene stands. HearOnceThere then enters here from the top, and
  // everything is checked again: if the invitation has been dropped meanwhile, isCurrent is false
  // and the news is passed over.
  if (isCurrent && isBadNews && GetService<PresenceManager>()->IsTransitioning()) {
    Run(HearOnceThere(message));
    return;
  }
  const auto take = [&] {
    _current = message;
    DispatchEvent(ReceivedMatchInvitationUserMessage{.Message = message});
  };
  switch (message.State) {
    case InvitationState::Created:
      // Whoever asks again has taken the last one back, unheard.
      if (_current && !isCurrent && !IsWaiting() &&
          _current->SenderPlayerId == message.SenderPlayerId) {
        Forget();
      }
      // One at a time: while another is still kept, a new one is passed over without an answer.
      // The player's own is just an echo.
      if (_current || isSender) break;
      if (message.Uuid != _calledOff) {
        KeepTime(message);
        take();
        break;
      }
      // The server tells it again: it hasn't heard his answer.
      _current = message;
      // Reject answers only for the current invitation, so this one becomes it for a moment,
      // without the event that would announce it.
      Reject(message);
      break;
    case InvitationState::Rejected:
      if (!isCurrent || isTarget) break;
      take();
      // After take, so that the event carries Rejected; Cancel then sends Canceled, notes the Uuid
      // in _calledOff and empties _current.
      Cancel(message);
      break;
    case InvitationState::Accepted:
      if (!isCurrent || isTarget) break;
      take();
      // With nothing kept any more, StopWaiting has nothing to withdraw when the sender leaves for
      // the match.
      Forget();
      break;
    case InvitationState::Canceled:
      if (!isCurrent || isSender) break;
      // He has accepted in the same moment.
      if (IsWaiting()) TellThatItFailed();
      // Has to follow the question above: once the Canceled state is taken over, IsWaiting is
      // false for the invited player.
      take();
      Forget();
      break;
    case InvitationState::Failed:
      if (!isCurrent) break;
      // No Forget here: _current keeps the Failed state until the button is pressed or StopWaiting
      // clears it, and WasDeclined reads it.
      StopTimeout();
      take();
      TellThatItFailed();
      break;
    default:
      break;
  }
}

// What tells the player would go with the menu, or the waiting screen doesn't stand yet.
Task MatchInvitations::HearOnceThere(MatchInvitationUserMessage message) {
  auto* presence = GetService<PresenceManager>();
  co_await Until([presence] { return !presence->IsTransitioning(); });
  OnMatchInvitationUserMessage(message);
}

void MatchInvitations::TellThatItFailed() {
  ShowNotice(*this, "Error", "Match invitation failed.",
             {{"Okay", [this] {
                 Forget();
                 GetService<PresenceManager>()->ExitToMainMenu({});
               }}});
}

void MatchInvitations::OnRestoreInvitationCommand(const RestoreInvitationCommand& command) {
  LogInfo("[PRS] OnRestoreInvitationCommand: {}", command.Invitation.Uuid);
  if (_current) return;
  // Only the MatchInvitation part comes with the command; what the message adds to it keeps its
  // defaults.
  static_cast<MatchInvitation&>(_current.emplace()) = command.Invitation;
  if (_current->Uuid == _calledOff) return Cancel(*_current);
  DispatchEvent(GetService<PresenceManager>()->GetPreMatchInfoForCommand(*_current));
}

void MatchInvitations::OnGameModeSelected(const GameModeSelectedCommand&) {
  // One that begins after he has given it up leaves him in the menu, which may show an invitation.
  const bool isInMenu = GetService<SceneLoader>()->CurrentScene() == SceneLoader::kMenuSceneName;
  if (!isInMenu) Forget();
}

void MatchInvitations::OnPlayerLogOut(const PlayerLogOut&) {
  // The next account has nothing to do with it.
  Forget();
  _calledOff.clear();
}

// Nobody does anything.

void MatchInvitations::StartTimeout(Seconds duration, Seconds secondsUntilWarning,
                                    std::function<void()> onComplete) {
  StopTimeout();
  _timeout = Run(Timeout(duration, secondsUntilWarning, std::move(onComplete)));
}

Task MatchInvitations::Timeout(Seconds duration, Seconds secondsUntilWarning,
                               std::function<void()> onComplete) {
  // Made before the wait for the warning, so that both count from the same start: with a duration
  // of 30 and a warning at 20, the end comes after 30 seconds, not 50.
  Pause whole(duration, Pause::Clock::Real);
  if (secondsUntilWarning > 0) {
    co_await Pause(secondsUntilWarning, Pause::Clock::Real);
    GetService<AudioManagerService>()->PlaySfxUI("Friendly Match Request Expiring");
  }
  co_await whole;
  // While he was away, his friend may have answered.
  co_await GetService<NetworkedConnection>()->Settled();
  // Dropping the invitation would end this, too.
  _timeout = {};
  if (_current) {
    // Asked first, because Withdraw empties _current. Only the sender is led back to the menu.
    const bool isSender = IsSender(*_current);
    Withdraw();
    if (isSender) {
      auto* presence = GetService<PresenceManager>();
      presence->ExitToMainMenu({});
      presence->ExplainInMenu("No Answer", "Your friend hasn't answered.");
    }
  }
  if (onComplete) onComplete();
}
