#include "protocol/lobby/MatchInvitation.h"
#include "protocol/tutorial/TutorialState.h"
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
  const bool isFriend = Has(player.Get<Circle>().Friends, friendId);
  const Player* account = FindAccount(player, friendId);
  // Two who come back after a restart of the server find their invitation as it was, whoever is
  // there first.
  if (isFriend && account && account->IsExpectedBack()) return InvitationState::Created;
  if (!other || !isFriend || other->Presence.VisibilityId != PlayerVisibility::PlayerOnline) {
    return InvitationState::Failed;
  }
  if (!other->Presence.CurrentMatch.Id.empty()) return InvitationState::None;
  // Whoever plays on this server answers for himself.
  return account ? InvitationState::Created : InvitationState::Accepted;
}

/// The inviter chooses the house. An opponent who isn't an account is played by the computer.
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

MatchInvitationUserMessage Say(InvitationState state, const MatchInvitation& invitation) {
  MatchInvitationUserMessage message;
  static_cast<MatchInvitation&>(message) = invitation;
  message.State = state;
  return message;
}

/// Whoever plays, is in his first lessons, has challenged somebody himself, has been asked by
/// another first, or is no friend any more, passes over this invitation.
bool IsTaken(const Player& guest, const MatchInvitation& invitation) {
  const match::Hall& hall = guest.GetHall();
  const MatchInvitation* first = hall.InvitationTo(invitation.TargetPlayerId);
  return !Profile(guest).Presence.CurrentMatch.Id.empty() || hall.InvitationOf(guest) ||
         !guest.Get<GetPlayerTutorialStateResponseV4>().Completed ||
         !Has(guest.Get<Circle>().Friends, uint32_t(invitation.SenderPlayerId)) ||
         (first && first->Uuid != invitation.Uuid);
}

void FollowInvitation(Player& inviter) {
  const MatchInvitation* open = inviter.GetHall().InvitationOf(inviter);
  Player* guest = open ? FindAccount(inviter, uint32_t(open->TargetPlayerId)) : nullptr;
  if (!guest) return;
  if (!IsTaken(*guest, *open)) {
    if (inviter.GetHall().AsksAgain(inviter)) guest->Send(Say(InvitationState::Created, *open));
    return;
  }
  // He declines by being elsewhere, and need not answer any more.
  guest->Send(Say(InvitationState::Canceled, *open));
  // The inviter learns first whether that is a match.
  TellAbout(inviter, AsSeenBy(inviter, *guest), ContactUpdateState::Updated);
  inviter.Send(Say(InvitationState::Rejected, *open));
  inviter.GetHall().Leave(inviter);
}

/// Only an open invitation can be answered, and only by the one whom it is for.
void AnswerInvitation(Player& guest, MatchInvitationUserMessage message) {
  Player* inviter = FindAccount(guest, uint32_t(message.SenderPlayerId));
  const MatchInvitation* open = inviter ? guest.GetHall().InvitationOf(*inviter) : nullptr;
  const bool accepts = message.State == InvitationState::Accepted;
  if (!open || open->Uuid != message.Uuid ||
      open->TargetPlayerId != int32_t(Profile(guest).PlayerId)) {
    message.State = InvitationState::Failed;
    if (accepts) guest.Send(message);
    return;
  }
  const MatchInvitation invitation = *open;
  guest.GetHall().Leave(*inviter);
  inviter->Send(message);
  if (accepts) BeginFriendMatch(*inviter, invitation);
}

bool IsSameMatch(const MatchPreferences& one, const MatchPreferences& other) {
  return one.GameMode == other.GameMode && one.TimerOn == other.TimerOn;
}

/// Two who challenge each other to the same match play it. Whoever asks for another one has
/// declined the first.
bool MeetsHisInvitation(Player& inviter, Player& guest, const MatchInvitationUserMessage& message) {
  const MatchInvitation* open = inviter.GetHall().InvitationOf(guest);
  if (!open || open->TargetPlayerId != message.SenderPlayerId) return false;
  const MatchInvitation his = *open;
  const bool meets = IsSameMatch(his.Preferences, message.Preferences);
  if (meets) inviter.Send(Say(InvitationState::Accepted, message));
  AnswerInvitation(inviter,
                   Say(meets ? InvitationState::Accepted : InvitationState::Rejected, his));
  return meets;
}

void Invite(Player& inviter, MatchInvitationUserMessage message) {
  message.SenderPlayerId = int32_t(Profile(inviter).PlayerId);
  message.InviterInfo = Profile(inviter);  // whoever he says he is
  message.State = AnswerOf(inviter, uint32_t(message.TargetPlayerId));
  if (message.State == InvitationState::Failed) return inviter.Send(message);
  inviter.GetHall().Invite(inviter, message);
  if (message.State == InvitationState::Created) {
    Player& guest = *FindAccount(inviter, uint32_t(message.TargetPlayerId));
    if (MeetsHisInvitation(inviter, guest, message)) return;
    if (!IsTaken(guest, message)) return guest.Send(message);
    // He has never seen it, so he hasn't declined.
    inviter.GetHall().Leave(inviter);
    inviter.Send(Say(InvitationState::Failed, message));
  } else if (message.State == InvitationState::Accepted) {
    inviter.Send(message);
    BeginFriendMatch(inviter, message);
  }
}

void TakeBack(Player& inviter, const MatchInvitationUserMessage& message) {
  const MatchInvitation* open = inviter.GetHall().InvitationOf(inviter);
  if (!open || open->Uuid != message.Uuid) return;
  if (Player* guest = FindAccount(inviter, uint32_t(open->TargetPlayerId))) guest->Send(message);
  inviter.GetHall().Leave(inviter);
}

void PassOn(Player& player, const MatchInvitationUserMessage& message) {
  using enum InvitationState;
  if (message.State == None) Invite(player, message);
  if (message.State == Accepted || message.State == Rejected) AnswerInvitation(player, message);
  if (message.State == Canceled) TakeBack(player, message);
}

const Service invitations{PassOn, FollowInvitation};
}  // namespace
}  // namespace server
