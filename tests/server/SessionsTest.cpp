#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/device/IdentityToken.h"
#include "engine/net/DirectListener.h"
#include "net/NetworkedConnection.h"
#include "tests/harness/Game.h"

namespace {
/// Another game on the account of the phone, word by word.
std::shared_ptr<DirectListener::Line> Intrude(harness::Game& game,
                                              std::function<void(std::string)> hear) {
  const std::string uid = game.InHand().OnServer().Uid();
  const IdentityToken token{.userId = uid, .expires = DateTime::UtcNow() + TimeSpan::FromHours(1)};
  auto line = DirectListener::Line::Open(std::move(hear));
  line->Send(fmt::format(
      R"({{"command_type":"SessionStartRequest","command_data":{{"Uid":"{}","Token":"{}"}}}})", uid,
      token.Sign(LocalIdentityKey(game.Folder()))));
  return line;
}

TEST(Sessions, ASecondGameOnAnAccountEndsTheFirstWhichComesBackAfterIt) {
  harness::Game game;
  game.AllowError("playing somewhere else");
  auto& first = game.Begin().Service<NetworkedConnection>();
  const auto second = Intrude(game, [](std::string) {});
  game.WaitFor("the refusal", [&] { return game.Logged("playing somewhere else") > 0; });
  game.Play(10);
  EXPECT_FALSE(first.IsConnected());
  EXPECT_TRUE(second->IsOpen()) << "they take turns";

  second->Close();
  game.WaitFor(
      "the first game", [&] { return first.IsConnected(); }, 70);
}

TEST(Sessions, AChangeIsSavedBeforeItIsAnswered) {
  harness::Game game;
  std::string keptAtAnswer;
  const auto line = Intrude(game, [&](const std::string& text) {
    if (text.find("SetSelectedDeckResponse") == text.npos) return;
    keptAtAnswer = ReadWholeFile(game.Folder() / "players.json").value_or("");
  });
  line->Send(R"({"command_type":"SetSelectedDeckRequest","command_data":{"DeckId":102}})");
  MainThread::Run();
  EXPECT_THAT(keptAtAnswer, testing::HasSubstr(R"("SelectedDeck":{"Id":102)"));
}
}  // namespace
