#include "protocol/lobby/MatchInvitation.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Profile.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Plans.h"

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

/// The one who has invited chooses the house. An opponent who isn't an account is played by the
/// computer.
void BeginFriendMatch(Player& inviter, const MatchInvitation& invitation) {
  const GameMode mode = invitation.Preferences.GameMode;
  const uint32_t guestId = uint32_t(invitation.TargetPlayerId);
  match::Hall& hall = inviter.GetHall();
  match::Plan plan = match::PlanFor(inviter, GameType::FriendMatch,
                                    mode == GameMode::Scenario ? GameMode::None : mode);
  Player* guest = FindAccount(inviter, guestId);
  plan.seats[1] = guest ? match::SeatOf(*guest)
                        : SeatOf(FindOther(inviter, guestId).value(), hall.GetCatalogue());
  plan.map.reset();
  plan.timed = invitation.Preferences.TimerOn;
  if (Admit(plan)) hall.Begin(std::move(plan));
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
  Player* inviter = isInviter ? &player : other;
  if (answer.State == InvitationState::Accepted && inviter) BeginFriendMatch(*inviter, message);
}

const Service invitations{PassOn};
}  // namespace
}  // namespace server
