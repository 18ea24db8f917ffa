#pragma once

#include <optional>
#include <string>

#include "protocol/lobby/MatchInvitation.h"

/// What the waiting screen says while a match is being found. Said on the event bus once the match
/// scene stands.
struct PreMatchInfo {
  bool Spectating = false;
  ::GameMode GameMode = ::GameMode::None;
  bool Ranked = false;
  std::string StatusKey;  ///< of the text: "game.matchmaking.searching"
  bool CanCancelFromWaiting = false;
  std::optional<::MatchInvitation> MatchInvitation;  ///< for a friend match
};

/// After a reconnect: the invitation that the player had sent or got is still open.
struct RestoreInvitationCommand : ICommand {
  MatchInvitation Invitation;
};
