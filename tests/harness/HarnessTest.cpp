// A test that can't fail is worth nothing: these show that flows do.

#include <regex>

#include "engine/assets/Assets.h"
#include "engine/device/Files.h"
#include "engine/scene/Template.h"
#include "protocol/modes/PvpChallenge.h"
#include "protocol/shop/Balances.h"
#include "server/Player.h"
#include "tests/harness/Differences.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Photographer.h"
#include "tests/harness/TemplateCheck.h"

namespace {
using testing::HasSubstr;

TEST(Flows, FailWhereAPlayerWould) {
  // One flow serves all the cases below. The first script must pass as a whole: it puts up the
  // screen and shows what is allowed, such as finding "<b>Two</b>\nlines" as "two lines", without
  // its markup, its line break or its capital.
  harness::Flow flow({.size = {270, 540}, .name = "harness"});
  flow.Play(R"(begin
show {"rect": "fill", "children": [
  {"name": "Free", "Image": {}, "Button": {}, "rect": [0, 400, 200, 100]},
  {"name": "Off", "Image": {}, "Button": {"interactable": false}, "rect": [0, 500, 200, 100]},
  {"name": "Under", "Image": {}, "Button": {}, "rect": [0, 600, 200, 100]},
  {"name": "Price", "Text": "2,000", "rect": [0, 600, 200, 100]},
  {"name": "Lid", "Image": {}, "rect": [0, 600, 200, 100]},
  {"name": "Outside", "Image": {}, "Button": {}, "rect": [1200, 0, 200, 100]},
  {"name": "Faded", "Text": "Ghost", "GroupFade": {"alpha": 0}, "rect": [0, 700, 200, 100]},
  {"name": "Note", "Text": "<b>Two</b>\nlines", "rect": [0, 800, 400, 100]}]}
tap Free
see Shown > "two lines"
see "Two*"
can't tap Off
)");
  // Each pair is a line that must fail and a part of what its failure must say. Under, Price and
  // Lid share one rectangle, with Lid the last, so touches meant for the other two must name Lid;
  // 100,650 is the middle of it.
  const std::pair<const char*, const char*> kCases[] = {
      {"tap Off", "is switched off"},
      {"tap Under", "Lid"},
      {R"(tap "2,000")", "Lid"},
      {"tap Outside", "it isn't seen"},
      {"press 100,650 on Under", "Lid gets the touch, not Under 100,650"},
      {"see Ghost within 1", "in vain"},
      {"see Free > Note within 1", "in vain"},
      {"don't see Note within 1", "\"Two lines\""},
      {"tapp Free", "no such verb"},
      {"tap Free twice", "too much"},
      {R"(server sends HeartbeatResponse {"Tiem": 1})", "has no Tiem"},
      {"server got SessionStartRequest times 2", "1 came"},
      {"data GetClientCardsResponse/Cards/0/cost 9", "every phone gets the cards"},
      {R"(show {"Text": {"colour": "ink"}})", "the log has an error"}};
  for (const auto& [line, why] : kCases) {
    // A failed line leaves the flow usable, so the next case goes on with the same game. None may
    // spoil the screen for those after it.
    const auto play = [&] { flow.Play(line); };
    // This fails as well if the line plays without throwing, and then tells which line it was.
    EXPECT_THAT(play, testing::ThrowsMessage<harness::Failure>(HasSubstr(why))) << line;
  }
  // The line itself passes, as the error could still come. Only `End` can tell that it never did.
  flow.Play("expect error \"never written\"");
  EXPECT_THROW(flow.End(), harness::Failure);
}

TEST(TerseServer, KeepsToItselfWhatNobodyHasAskedFor) {
  harness::Flow flow({.terse = true, .name = "harness"});
  flow.Play("begin");
  harness::Game& game = flow.GetGame();
  server::Player& player = flow.GetPhone().OnServer();
  // The counts below must begin at zero, whatever came while the game began.
  game.ForgetLog();
  player.Send(PlayerBalanceResponse{.Currency = "Token", .Balance = 7});
  player.Send(RecordPvpChallengeProgressResponse{});  // it can't be asked for
  // Half a second is 15 frames, time enough for both messages. Without it the zero below would
  // prove nothing.
  game.Play(0.5);
  EXPECT_EQ(game.Logged("RCV: PlayerBalanceResponse"), 0);
  EXPECT_EQ(game.Logged("RCV: RecordPvpChallengeProgressResponse"), 1);
  // Sent by the verb, the same message must get through a terse server, and it has been logged by
  // the time `Play` returns.
  flow.Play("server sends PlayerBalanceResponse {\"Currency\": \"Token\", \"Balance\": 7}");
  EXPECT_EQ(game.Logged("RCV: PlayerBalanceResponse"), 1);
}

TEST(TemplateCheck, FindsWhatIsMisspelt) {
  harness::Game game;
  game.Begin();
  // Each template has one slip, each in another kind of place, such as a key, a style, markup
  // within a text, a sprite, a nested template, a sound or an animated node. The second string
  // must be in one of the faults found.
  const std::pair<const char*, const char*> kCases[] = {
      {R"({"Text": {"txet": "Hello"}})", "txet"},
      {R"({"Text": {"style": "bdoy"}})", "bdoy"},
      {R"({"Text": "<style=Cion>3</style>"})", "Cion"},
      {R"({"Text": "", "StringDataObserver": "Nmae"})", "Nmae"},
      {R"({"Text": "", "LocalizedText": "game.laoding"})", "game.laoding"},
      {R"({"Image": "Icons[Cion]"})", "Icons[Cion]"},
      {R"({"template": "Kit/Butotn"})", "Kit/Butotn"},
      {R"({"Button": {}, "EmitAudioEventOnClick": "event:/UI/Generic Tpa"})", "Generic Tpa"},
      {R"({"Animator": {"In": {"@Fcae.scale": [[0, 1]]}}})", "Fcae"}};
  for (const auto& [text, misspelt] : kCases) {
    // All cases use the same name, so each text must take the place of the one before.
    AddTemplate("Tried", text);
    EXPECT_THAT(harness::CheckTemplates(game, {"Tried"}), testing::Contains(HasSubstr(misspelt)))
        << text;
  }
}

TEST(Differences, AreToldLargestFirst) {
  harness::Game game;
  const auto save = [&](const char* name, uint8_t gray) {
    Pixels pixels(8, 8);
    std::ranges::fill(pixels.bytes, gray);
    // The fill has set all four channels, so alpha is put back to 255. Otherwise the gray of 0
    // would be fully transparent too.
    for (int i = 0; i < 64; ++i) pixels.At(i % 8, i / 8)[3] = 255;
    EXPECT_TRUE(harness::Photographer::Save(pixels, game.Folder() / name));
  };
  for (const char* name : {"old/same.png", "old/little.png", "old/much.png", "new/same.png"}) {
    save(name, 0);
  }
  // Against the black of the old pictures, 51 of 255 is a share of 0.2 and 255 of 255 is 1. The
  // little one is saved first, so the order expected below can't come from that of saving.
  save("new/little.png", 51);
  save("new/much.png", 255);
  const auto found = harness::Differences(game.Folder() / "old", game.Folder() / "new");
  // same.png is black in both folders and mustn't be listed. The assertion stops the test here, as
  // the next lines need both entries.
  ASSERT_EQ(found.size(), 2u);
  EXPECT_EQ(found[0].picture, "much.png");
  EXPECT_NEAR(found[0].share, 1, 0.01);
  EXPECT_NEAR(found[1].share, 0.2, 0.01);
}

/// What stands between two lines of a document, each time.
std::vector<std::string> Between(const std::string& text, std::string_view begin,
                                 std::string_view end) {
  std::vector<std::string> found;
  // The search goes on right after `begin`, not after `end`. If both are the same sign, a closing
  // one opens the next piece: "`a` b `c` d" gives "a", " b ", "c" and " d".
  for (size_t at = 0; (at = text.find(begin, at)) != text.npos;) {
    at += begin.size();
    // If `end` doesn't come any more, the piece runs to the end of the text.
    found.push_back(text.substr(at, text.find(end, at) - at));
  }
  return found;
}

// Whoever copies an example finds that it works, except for the screens that he has yet to write.
TEST(Documents, ShowTemplatesWithoutFaults) {
  // Names that the examples use and that the reader has to supply. A fault that contains one of
  // them is accepted.
  constexpr const char* kReaders[] = {"FriendScreen", "FriendRow",      "CoinCounter",
                                      "MenuScreen",   "GreetingScreen", "\"Wins\""};
  harness::Game game;
  game.Begin();
  for (const char* file : {"docs/binding.md", "docs/motion.md", "docs/recipes.md",
                           "docs/screens.md", "docs/templates.md", "content/templates/README.md"}) {
    const std::vector<std::string> examples =
        Between(ReadWholeFile(file).value(), "```jsonc\n", "```");
    // A document in which no example is found would otherwise pass without a check.
    EXPECT_FALSE(examples.empty()) << file;
    for (const std::string& example : examples) {
      // Kit/Overlay is always loaded, since the wrapper below uses it even if the example doesn't
      // name it.
      std::vector<AssetHandle<TemplateFile>> nested{Assets::Load<TemplateFile>("Kit/Overlay")};
      for (const std::string& key : Between(example, R"("template": ")", "\"")) {
        nested.push_back(Assets::Load<TemplateFile>(key));
      }
      // Loading goes on between frames, so the game has to play until all nested templates are
      // done; only then is the example checked.
      game.WaitFor("the templates within it",
                   [&] { return std::ranges::all_of(nested, &AssetHandle<TemplateFile>::Done); });
      // An example that doesn't begin with a brace is only some members of a node. It is put into
      // an overlay node with a child named Panel, which makes it a whole template.
      const bool isNode = example.starts_with('{');
      AddTemplate(
          "Tried",
          isNode
              ? example
              : R"({"template": "Kit/Overlay", "GroupFade": {}, "children": [{"name": "Panel", "Image": {}}],)" +
                    example + "}");
      for (const std::string& fault : harness::CheckTemplates(game, {"Tried"})) {
        const bool isReaders = std::ranges::any_of(
            kReaders, [&](const char* name) { return fault.find(name) != fault.npos; });
        EXPECT_TRUE(isReaders) << fault << "\nin " << file << ":\n" << example;
      }
    }
  }
}

TEST(Documents, NameVerbsThatFlowsKnow) {
  const std::string flows = ReadWholeFile("docs/flows.md").value();
  const std::vector<std::string> tables = Between(flows, "## Verbs\n", "\nAn indented line");
  // There must be exactly one such section. If the heading is gone, this stops the test before
  // `tables[0]` is read.
  ASSERT_EQ(tables.size(), 1u);
  // What stands in brackets explains.
  const std::string table = std::regex_replace(tables[0], std::regex(R"( \([^)]*\))"), "");
  const std::vector<std::string> parts = Between(table, "`", "`");
  for (size_t i = 0; i < parts.size(); i += 2) {  // each other part lies between two of them
    EXPECT_TRUE(std::ranges::any_of(harness::Verb::All(), [&](const harness::Verb* verb) {
      // The blank after both makes whole words count: "tap TARGET" begins with "tap ", and "begin"
      // alone fits too, but "tapp" doesn't fit "tap".
      return (parts[i] + " ").starts_with(std::string(verb->name) + " ");
    })) << parts[i];
  }
}
}  // namespace
