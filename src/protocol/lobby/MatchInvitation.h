#pragma once

#include <string>

#include "protocol/Command.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/players/PlayerInfoAndStats.h"
#include "protocol/session/MessageBase.h"

/// What has become of an invitation to a friend match.
enum class InvitationState : int32_t { None, Created, Rejected, Accepted, Canceled, Failed };

struct InvitationBase : MessageBase {
  InvitationState State = InvitationState::None;
  std::string Uuid;  ///< tells one invitation from another
};

/// The match that the inviting player has in mind.
struct MatchPreferences {
  ::GameMode GameMode = ::GameMode::None;
  ::GameType GameType = ::GameType::Unknown;
  bool Ranked = false;
  bool TimerOn = false;
};

struct MatchInvitation : InvitationBase {
  PlayerInfoAndStats InviterInfo;
  MatchPreferences Preferences;
};

/// Goes back and forth between the two players, and says each time what became of the invitation.
struct MatchInvitationUserMessage : IImmediateCommand, MatchInvitation {
  // Both are sent along.
  /// "<b>Ada</b> has requested a match!"
  std::string PlayerRequestString() const;
  /// "CONSTRUCTED - NOT TIMED"
  std::string MatchTypeString() const;
};

/// The open invitation has changed: `Message` is the other player's latest word.
struct ReceivedMatchInvitationUserMessage : IImmediateCommand {
  MatchInvitationUserMessage Message;
};
