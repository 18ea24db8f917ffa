/*
 * Checks how the server shares one account between a phone and a raw line that starts a session on
 * it, and when a player's changes reach the disk. Intrude writes the start request itself, beside
 * the phone's own NetworkedConnection, so that a test can hold both sides of one account. The
 * tests that use it keep the line in a variable and let the game run on before they look at either
 * side. Errors that a test provokes are announced with AllowError beforehand.
 */
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/device/IdentityToken.h"
#include "engine/net/DirectListener.h"
#include "net/NetworkedConnection.h"
#include "tests/harness/Game.h"

namespace {
/// Another game on the account of the phone, word by word. With a session's number it comes back to
/// that.
std::shared_ptr<DirectListener::Line> Intrude(harness::Game& game,
                                              std::function<void(std::string)> hear,
                                              int sessionId = 0) {
  const std::string uid = game.InHand().OnServer().Uid();
  const IdentityToken token{.userId = uid, .expires = DateTime::UtcNow() + TimeSpan::FromHours(1)};
  auto line = DirectListener::Line::Open(std::move(hear));
  // A doubled brace prints a single one: of the five after SessionId the first ends the
  // placeholder, the other four print the two that close the message.
  line->Send(fmt::format(R"({{"command_type":"SessionStartRequest",)"
                         R"("command_data":{{"Uid":"{}","Token":"{}","SessionId":{}}}}})",
                         uid, token.Sign(LocalIdentityKey(game.Folder())), sessionId));
  return line;
}

TEST(Sessions, ASecondGameOnAnAccountEndsTheFirstWhichComesBackAfterIt) {
  harness::Game game;
  game.AllowError("playing somewhere else");
  auto& first = game.Begin().Service<NetworkedConnection>();
  const auto second = Intrude(game, [](std::string) {});
  game.WaitFor("the refusal", [&] { return game.Logged("playing somewhere else") > 0; });
  // Playing on shows that the first game stays away while the second line is open; a check made at
  // once would miss a later return.
  game.Play(10);
  EXPECT_FALSE(first.IsConnected());
  EXPECT_TRUE(second->IsOpen()) << "they take turns";

  second->Close();
  game.WaitFor(
      "the first game", [&] { return first.IsConnected(); }, 70);
}

TEST(Sessions, WhoeverWantsToPlayHereDoesHoweverOftenTheGameHasMoved) {
  harness::Game game;
  game.AllowError("playing somewhere else");
  harness::Phone& phone = game.Begin();
  // Asks the phone for its connection at each call, because game.Begin() runs again below and a
  // reference taken now might not be the one in use then.
  const auto plays = [&] { return phone.Service<NetworkedConnection>().IsConnected(); };
  const auto other = Intrude(game, [](std::string) {});
  phone.See("This account is playing somewhere else.");
  phone.Tap("Retry");
  game.WaitFor("the first game", plays);
  EXPECT_FALSE(other->IsOpen());

  const auto another = Intrude(game, [](std::string) {});
  phone.See("This account is playing somewhere else.");
  game.Begin();
  EXPECT_TRUE(plays());
  EXPECT_FALSE(another->IsOpen());

  const auto third = Intrude(game, [](std::string) {});
  phone.StayAway(60);
  game.WaitFor("the first game", plays);
  EXPECT_FALSE(third->IsOpen());

  // The other one's automatic return changes nothing.
  std::string refusal;
  // A session's number makes this a return and not a fresh start, so it has to be refused while
  // the phone plays.
  const auto returns = [&] {
    return Intrude(
        game, [&](const std::string& text) { refusal = text; }, 4);
  };
  const auto returned = returns();
  game.Play(1);
  EXPECT_THAT(refusal, testing::HasSubstr("playing somewhere else"));
  EXPECT_TRUE(plays());
}

TEST(Sessions, AGameWhoseLineHasDiedUnnoticedComesBackEachTime) {
  harness::Game game;
  // Nothing here closes this line, so its session number comes in again without any word that the
  // line has ended.
  const auto begun = Intrude(game, [](std::string) {});
  game.Frame();
  const int session = game.InHand().OnServer().SessionId();
  for (int time = 0; time < 3; ++time) {
    const auto back = Intrude(
        game, [](std::string) {}, session);
    game.Frame();
    EXPECT_EQ(game.InHand().OnServer().SessionId(), session);
    EXPECT_TRUE(back->IsOpen());
  }
  EXPECT_EQ(game.Logged("refused"), 0);
}

TEST(Sessions, AChangeIsSavedBeforeItIsAnswered) {
  harness::Game game;
  std::string keptAtAnswer;
  const auto line = Intrude(game, [&](const std::string& text) {
    // Other messages are skipped. The file is read at the moment of the answer, since a look after
    // Run would also pass if saving came second. Without an answer the string stays empty and the
    // test fails.
    if (text.find("SetSelectedDeckResponse") == text.npos) return;
    keptAtAnswer = ReadWholeFile(game.Folder() / "players.json").value_or("");
  });
  line->Send(R"({"command_type":"SetSelectedDeckRequest","command_data":{"DeckId":102}})");
  MainThread::Run();
  EXPECT_THAT(keptAtAnswer, testing::HasSubstr(R"("SelectedDeck":{"Id":102)"));
}

TEST(Sessions, NobodyIsToldWhatCantBeSaved) {
  harness::Game game;
  game.AllowError("can't write");
  harness::Phone& phone = game.Begin();
  const std::filesystem::path inTheWay = game.Folder() / "players.json.new";
  // A directory of this name keeps a file from being written there, so saving fails until it is
  // removed.
  std::filesystem::create_directory(inTheWay);
  phone.Tap("CollectionTab");
  phone.Tap("EmotesToggle");
  phone.Tap("Slot_*[7]");
  phone.Tap("Owned_*[4]");
  phone.See("The city can't write anything down*");
  std::filesystem::remove(inTheWay);
  phone.Tap("Retry");
  game.WaitFor("his session", [&] { return phone.Service<NetworkedConnection>().IsConnected(); });
}
}  // namespace
