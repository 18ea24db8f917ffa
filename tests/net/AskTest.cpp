#include "net/Ask.h"
#include "protocol/collection/DeckCommands.h"
#include "tests/net/OnlineTest.h"

namespace {
using Serves = server::GameServer::Reply;

class AskTest : public OnlineTest {
 protected:
  AskTest() {
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
  }
  Asked<CreateDeckResponse> Create(AskOptions<CreateDeckResponse> options = {}) {
    return Ask<CreateDeckResponse>(view, CreateDeckRequest{}, std::move(options));
  }
  Ending EndOf(const Asked<CreateDeckResponse>& asked) {
    EXPECT_TRUE(PlayUntil([&] { return asked.Ended(); }));
    return asked.Value().How;
  }
};

TEST_F(AskTest, AlwaysEndsAndTellsOfAFailureOnce) {
  const struct {
    Serves serves;
    std::function<void()> then;
    Ending ending;
  } cases[] = {
      {Serves::Normal, [] {}, Ending::Answered},
      {Serves::Error, [] {}, Ending::Refused},
      {Serves::Failure, [] {}, Ending::Refused},
      {Serves::None, [this] { Skip(10.5); }, Ending::TimedOut},
      {Serves::None, [this] { server->CutSockets(); }, Ending::Offline},
  };
  size_t sent = 0;
  for (const auto& [serves, then, ending] : cases) {
    SCOPED_TRACE(++sent);
    server->replies["CreateDeckRequest"] = serves;
    around.popups.clear();
    const auto first = Create(), second = Create();
    ASSERT_TRUE(PlayUntil([&] { return Received("CreateDeckRequest").size() >= sent; }));
    then();
    EXPECT_EQ(EndOf(first), ending);
    EXPECT_EQ(EndOf(second), ending);
    EXPECT_EQ(Received("CreateDeckRequest").size(), sent);
    EXPECT_EQ(around.popups.size(), ending == Ending::Answered ? 0u : 1u);
  }
}

TEST_F(AskTest, WhoHearsTheAnswerMayAskTheSameAgain) {
  Asked<CreateDeckResponse> again;
  Listen<CreateDeckResponse>([&](const auto&) {
    if (!again) again = Create();
  });
  const auto first = Create();
  EXPECT_EQ(EndOf(first), Ending::Answered);
  EXPECT_EQ(EndOf(again), Ending::Answered);
  EXPECT_NE(again.Value().Answer.Deck.Id, first.Value().Answer.Deck.Id);
}

TEST_F(AskTest, TheNextPlayerHearsNothingOfIt) {
  server->replies["CreateDeckRequest"] = Serves::None;
  const auto asked = Create({.OnFailure = [](const auto&) { FAIL(); }});
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_EQ(EndOf(asked), Ending::Offline);
  Skip(10.5);
  EXPECT_TRUE(around.popups.empty());
}
}  // namespace
