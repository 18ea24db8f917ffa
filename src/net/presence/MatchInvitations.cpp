// Friend matches: two players and the server tell each other with one message what has become of
// an invitation.

#include "core/GameEventDispatcher.h"
#include "core/ShowPopup.h"
#include "core/audio/AudioManagerService.h"
#include "engine/Log.h"
#include "engine/device/Crypto.h"
#include "net/NetworkedConnection.h"
#include "net/presence/InvitingPlayer.h"
#include "net/presence/PresenceManager.h"

void PresenceManager::ListenForInvitations() {
  Listen(&PresenceManager::OnMatchInvitationUserMessage);
  Listen(&PresenceManager::OnRestoreInvitationCommand);
}

int32_t PresenceManager::LocalPlayerId() const {
  const auto* player = GetObject().Root().Get<ILocalPlayer>();
  return player ? int32_t(player->LocalPlayerInfo().PlayerId) : 0;
}

bool PresenceManager::IsOpen(const MatchInvitationUserMessage& message) const {
  return _matchInvitation && _matchInvitation->Uuid == message.Uuid;
}

void PresenceManager::CleanUpInvitation() {
  _matchInvitation.reset();
  StopMatchInvitationTimeout();
}

// What the player does.

void PresenceManager::SendMatchInvitation(const PlayerInfoAndStats& invited,
                                          MatchPreferences preferences) {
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
  CleanUpInvitation();
  _matchInvitation = invitation;
  PlayGame(invitation);
}

void PresenceManager::AcceptMatchInvitation(const MatchInvitationUserMessage& message) {
  if (!IsOpen(message)) return;
  if (!HasDeckFor(_matchInvitation->Preferences.GameMode)) return RejectMatchInvitation(message);
  _matchInvitation->State = InvitationState::Accepted;
  PlayGame(*_matchInvitation);
  StopMatchInvitationTimeout();
}

bool PresenceManager::HasDeckFor(GameMode mode) const {
  auto* decks = GetObject().Root().Get<IDeckValidation>();
  return mode != GameMode::Constructed || !decks || decks->PreMatchDeckValidation();
}

void PresenceManager::RejectMatchInvitation(const MatchInvitationUserMessage& message) {
  AnswerInvitation(message, InvitationState::Rejected);
}
void PresenceManager::CancelMatchInvitation(const MatchInvitationUserMessage& message) {
  AnswerInvitation(message, InvitationState::Canceled);
}

void PresenceManager::AnswerInvitation(const MatchInvitationUserMessage& message,
                                       InvitationState answer) {
  if (!IsOpen(message)) return;
  _matchInvitation->State = answer;
  GetService<NetworkedConnection>()->SendCommand(*_matchInvitation);
  CleanUpInvitation();
}

bool PresenceManager::WithdrawFromInvitation() {
  const MatchInvitationUserMessage& invitation = *_matchInvitation;
  if (IsSender(invitation)) {
    CancelMatchInvitation(invitation);
  } else if (invitation.TargetPlayerId == LocalPlayerId()) {
    RejectMatchInvitation(invitation);
  } else {
    return false;
  }
  return true;
}

// What the other player does.

void PresenceManager::OnMatchInvitationUserMessage(const MatchInvitationUserMessage& message) {
  // What the player has done himself comes back, too.
  const bool isSender = IsSender(message);
  const bool isTarget = LocalPlayerId() == message.TargetPlayerId;
  const bool isOpen = IsOpen(message);
  const auto take = [&] {
    _matchInvitation = message;
    DispatchEvent(ReceivedMatchInvitationUserMessage{.Message = message});
  };
  switch (message.State) {
    case InvitationState::Created:
      if (!_matchInvitation && !isSender) take();
      break;
    case InvitationState::Rejected:
      if (!isOpen || isTarget) break;
      take();
      CancelMatchInvitation(message);
      break;
    case InvitationState::Accepted:
      if (!isOpen || isTarget) break;
      take();
      CleanUpInvitation();
      break;
    case InvitationState::Canceled:
      if (!isOpen || isSender) break;
      take();
      CleanUpInvitation();
      break;
    case InvitationState::Failed:
      if (!isOpen) break;
      take();
      TellThatInvitationFailed();
      break;
    default:
      break;
  }
}

void PresenceManager::TellThatInvitationFailed() {
  auto popup = std::make_shared<Popup>();
  popup->Title = "Error";
  popup->Data.BodyText = "Match invitation failed.";
  popup->Data.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  popup->Data.ButtonTexts = {"Okay"};
  popup->Data.ButtonActions = {[this](PopUp&) {
    CleanUpInvitation();
    ExitToMainMenu({});
  }};
  ShowPopup(*this, std::move(popup));
}

void PresenceManager::OnRestoreInvitationCommand(const RestoreInvitationCommand& command) {
  LogInfo("[PRS] OnRestoreInvitationCommand: {}", command.Invitation.Uuid);
  if (_matchInvitation) return;
  static_cast<::MatchInvitation&>(_matchInvitation.emplace()) = command.Invitation;
  DispatchEvent(GetPreMatchInfoForCommand(*_matchInvitation));
}

// Nobody does anything.

void PresenceManager::StartMatchInvitationTimeout(Seconds duration, Seconds secondsUntilWarning,
                                                  std::function<void()> onComplete) {
  StopMatchInvitationTimeout();
  _matchRequestTimeout =
      Run(InvitationTimeout(duration, secondsUntilWarning, std::move(onComplete)));
}

Task PresenceManager::InvitationTimeout(Seconds duration, Seconds secondsUntilWarning,
                                        std::function<void()> onComplete) {
  Pause whole(duration, Pause::Clock::Real);
  if (secondsUntilWarning > 0) {
    co_await Pause(secondsUntilWarning, Pause::Clock::Real);
    GetService<AudioManagerService>()->PlaySfxUI("Friendly Match Request Expiring");
  }
  co_await whole;
  // Dropping the invitation would end this, too.
  _matchRequestTimeout = {};
  if (_matchInvitation) {
    const bool isSender = IsSender(*_matchInvitation);
    WithdrawFromInvitation();
    if (isSender) ExitToMainMenu({.inShowLoadingBanner = true});
  }
  if (onComplete) onComplete();
}
