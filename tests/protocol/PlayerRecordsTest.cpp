/*
 * Covers how players are named and invited: parsing a typed name with its number, choosing the
 * name to display, marking it up for a label, and building the invitation's texts. The invitation
 * tests write and read whole messages to show that those texts are worked out from the other
 * fields.
 */
#include "engine/reflect/Json.h"
#include "protocol/CommandConverter.h"
#include "protocol/lobby/MatchInvitation.h"

namespace {
TEST(PlayerNameAndHash, IsReadAsPlayersTypeIt) {
  const auto ada = PlayerNameAndHash::Parse("Ada#1234");
  ASSERT_TRUE(ada);
  EXPECT_EQ(ada->Name, "Ada");
  EXPECT_EQ(ada->HashId, 1234);
  EXPECT_EQ(ada->ToString(), "Ada#1234");
  // The number is kept as 42 and padded to four digits again when shown.
  EXPECT_EQ(PlayerNameAndHash::Parse("Ada#0042")->ToString(), "Ada#0042");
  // Japanese and Arabic keyboards have signs and digits of their own. A name may hold the wide one.
  for (const char* text :
       {"\u30CF\u30CA\uFF03\uFF11\uFF12\uFF13\uFF14", "\u30CF\u30CA#\u0661\u0662\u0663\u0664"}) {
    ASSERT_TRUE(PlayerNameAndHash::Parse(text)) << text;
    EXPECT_EQ(PlayerNameAndHash::Parse(text)->ToString(), "\u30CF\u30CA#1234");
  }
  // With a plain # present, that one divides the text and the wide sign stays in the name.
  EXPECT_EQ(PlayerNameAndHash::Parse("A\uFF03b#1234")->Name, "A\uFF03b");
  for (const char* text :
       {"Ada#123", "Ada#12345", "Ada#12a4", "Ada", "A#b#1234", "Ada#1234#", ""}) {
    // Exactly four digits have to follow a single plain sign, with nothing after them.
    EXPECT_FALSE(PlayerNameAndHash::Parse(text)) << text;
  }
  // Parsing succeeds without a name, so a caller has to ask IsValid as well.
  EXPECT_FALSE(PlayerNameAndHash::Parse("#1234")->IsValid());
}

TEST(PlayerNameAndHash, AnOverrideTakesThePlaceOfTheNameUnlessItIsBlank) {
  PlayerNameAndHash player{.Name = "Ada", .HashId = 7};
  // Blanks of all widths, the joiner, a filler, a mark for direction and the empty Braille cell.
  for (const char* blank :
       {"", " ", "\t\u00A0\u2003\u3000", "\u200D\uFEFF", "\u3164", "\u202E", "\u2800"}) {
    player.NameOverride = blank;
    EXPECT_EQ(player.GetDisplayName(), "Ada") << blank;
  }
  // One visible sign is enough to count as a name, and so is a byte that isn't valid UTF-8.
  for (const char* name : {"\u200B.", "ㅎ", "🧑‍🚀", "\xFF"}) {
    player.NameOverride = name;
    EXPECT_EQ(player.GetDisplayName(), name);
  }
  // Blanks in front of a real name are kept, not trimmed.
  player.NameOverride = " Countess";
  EXPECT_EQ(player.ToString(), " Countess#0007");
}

TEST(PlayerNameAndHash, ShowsItsNumberSmallerAndPaler) {
  // Any type with these two methods will do as a label; the colour is read from it and the markup
  // handed back.
  struct {
    std::string text;
    Color GetColor() const { return {1, 0, 0.7f, 1}; }
    void SetText(std::string shown) { text = std::move(shown); }
  } label;
  PlayerNameAndHash{.Name = "Ada", .HashId = 1234}.SetFullNameWithFormatting(label);
  // Red falls from 255 to F0, which is 240, and green rises from 0 to 24, which is 36.
  EXPECT_EQ(label.text, "Ada<size=.6em><color=#F024B3>#1234</color></size>");
  // A name is no markup.
  PlayerNameAndHash{.Name = "<size=900>", .HashId = 1}.SetFullNameWithFormatting(label);
  EXPECT_THAT(label.text, testing::Not(testing::HasSubstr("<size=900>")));
}

TEST(MatchInvitation, TellsTheOtherPlayerWhatItIsAbout) {
  MatchInvitationUserMessage message;
  message.InviterInfo.NameAndHash = {.Name = "Ada", .HashId = 1234};
  // The default mode adds no name, so only the part about the timer is left.
  EXPECT_EQ(message.MatchTypeString(), " - NOT TIMED");
  message.Preferences = {.GameMode = GameMode::TeamBuilder, .TimerOn = true};
  EXPECT_THAT(ToJson(message),
              testing::EndsWith(R"(,"PlayerRequestString":"<b>Ada</b> has requested a match!",)"
                                R"("MatchTypeString":"DRAFT MODE - TIMED"})"));

  // What the other side says about it doesn't count.
  ServerOriginatingHeader header;
  // Both texts are ignored on reading, so even a list in place of PlayerRequestString doesn't
  // spoil the message.
  const AnyCommand received = CommandConverter::UnmarshalCommand(
      R"({"command_type":"MatchInvitationUserMessage","command_data":
          {"SenderPlayerId":5,"State":1,"MatchTypeString":"FREE COINS","PlayerRequestString":[]}})",
      header);
  ASSERT_TRUE(received.As<MatchInvitationUserMessage>());
  EXPECT_EQ(received.As<MatchInvitationUserMessage>()->SenderPlayerId, 5);
  EXPECT_EQ(received.As<MatchInvitationUserMessage>()->State, InvitationState::Created);
  EXPECT_EQ(received.As<MatchInvitationUserMessage>()->MatchTypeString(), " - NOT TIMED");
}
}  // namespace
