#include <boost/json/value.hpp>

#include "net/commands/MatchInvitation.h"
#include "server/Matches.h"
#include "server/Service.h"

namespace server {
namespace {
/// Friends play as soon as they are asked, unless they are in a match: then they don't even look.
InvitationState AnswerOf(const Player& player, int32_t friendId) {
  const boost::json::value* contacts = player.Find("GetContactsDataResponseV2");
  boost::system::error_code isNone;
  const boost::json::value* presence =
      contacts ? contacts->find_pointer(fmt::format("/Friends/{}/Presence", friendId), isNone)
               : nullptr;
  if (!presence || presence->at("VisibilityId") == 0) return InvitationState::Failed;
  return presence->at_pointer("/CurrentMatch/Id") == "" ? InvitationState::Accepted
                                                        : InvitationState::None;
}

void PassOn(Player& player, const MatchInvitationUserMessage& message) {
  MatchInvitationUserMessage answer = message;
  if (message.State == InvitationState::None) {
    answer.State = AnswerOf(player, message.TargetPlayerId);
    if (answer.State != InvitationState::None) player.Send(answer);
  }
  if (answer.State == InvitationState::Accepted) {
    BeginMatch(player, message.Preferences.GameMode, GameType::FriendMatch);
  }
}

const Service invitations{PassOn};
}  // namespace
}  // namespace server
