#include "protocol/lobby/MatchInvitation.h"
#include "server/Matches.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Profile.h"
#include "server/Service.h"

namespace server {
namespace {
/// Friends play as soon as they are asked, unless they are in a match: then they don't even look.
InvitationState AnswerOf(const Player& player, uint32_t friendId) {
  const std::optional<PlayerInfoAndStats> other = FindOther(player, friendId);
  if (!other || !Has(player.Get<Circle>().Friends, friendId) ||
      other->Presence.VisibilityId != PlayerVisibility::PlayerOnline) {
    return InvitationState::Failed;
  }
  if (!other->Presence.CurrentMatch.Id.empty()) return InvitationState::None;
  // Whoever plays on this server answers for himself.
  return FindAccount(player, friendId) ? InvitationState::Created : InvitationState::Accepted;
}

void PassOn(Player& player, const MatchInvitationUserMessage& message) {
  const bool isInviter = message.SenderPlayerId == int32_t(Profile(player).PlayerId);
  const int32_t otherId = isInviter ? message.TargetPlayerId : message.SenderPlayerId;
  Player* other = FindAccount(player, uint32_t(otherId));
  MatchInvitationUserMessage answer = message;
  if (message.State == InvitationState::None) {
    answer.State = AnswerOf(player, uint32_t(otherId));
    if (answer.State == InvitationState::None) return;
  }
  if (other && answer.State != InvitationState::Failed) {
    other->Send(answer);
  } else if (message.State == InvitationState::None) {
    player.Send(answer);
  }
  if (answer.State != InvitationState::Accepted) return;
  BeginMatch(player, message.Preferences.GameMode, GameType::FriendMatch);
  if (other) BeginMatch(*other, message.Preferences.GameMode, GameType::FriendMatch);
}

const Service invitations{PassOn};
}  // namespace
}  // namespace server
