/*
 * Describes the invitation types and builds the two lines of text that go with an invitation
 * message. The message is both a command and an invitation, so its texts draw on the inviter and
 * preferences it inherits.
 */
#include "protocol/lobby/MatchInvitation.h"

#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(InvitationState, None, Created, Rejected, Accepted, Canceled, Failed);
BOOST_DESCRIBE_STRUCT(InvitationBase, (MessageBase), (State, Uuid))
BOOST_DESCRIBE_STRUCT(MatchPreferences, (), (GameMode, GameType, Ranked, TimerOn))
BOOST_DESCRIBE_STRUCT(MatchInvitation, (InvitationBase), (InviterInfo, Preferences))
BOOST_DESCRIBE_STRUCT(MatchInvitationUserMessage, (IImmediateCommand, MatchInvitation),
                      (PlayerRequestString, MatchTypeString))
BOOST_DESCRIBE_STRUCT(ReceivedMatchInvitationUserMessage, (IImmediateCommand), (Message))
REGISTER_RECORD(InvitationBase);
REGISTER_RECORD(MatchPreferences);
REGISTER_RECORD(MatchInvitation);
REGISTER_RECORD(MatchInvitationUserMessage, PreloadMatchScene);
REGISTER_RECORD(ReceivedMatchInvitationUserMessage);

namespace {
// A mode without a case, such as `None`, gives an empty string and not null, so the result can go
// straight into a format call.
const char* LabelOf(GameMode mode) {
  switch (mode) {
    case GameMode::Constructed:
      return "CONSTRUCTED";
    case GameMode::TeamBuilder:
      return "DRAFT MODE";
    case GameMode::Scenario:
      return "SCENARIO";
    default:
      return "";
  }
}
}  // namespace

// The name stands inside markup, so it is escaped: a tag typed into a name shows as text and
// doesn't style the line.
std::string MatchInvitationUserMessage::PlayerRequestString() const {
  return fmt::format("<b>{}</b> has requested a match!",
                     EscapeMarkup(InviterInfo.NameAndHash.GetDisplayName()));
}

// `TeamBuilder` with `TimerOn` set gives "DRAFT MODE - TIMED".
std::string MatchInvitationUserMessage::MatchTypeString() const {
  return fmt::format("{} - {}", LabelOf(Preferences.GameMode),
                     Preferences.TimerOn ? "TIMED" : "NOT TIMED");
}
