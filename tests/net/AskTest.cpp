/*
 * Checks that a request made with Ask comes to an end whatever happens to the server, the
 * connection or the player, and that a failure is shown once. Equal requests under way share one
 * sending and one ending, while different ones of the same kind take turns. Two options change the
 * rules: a wish outlives a lost connection and gives way to a newer one, and a payment stays open
 * until the next session can tell what became of it. The tests steer the server's replies, delays
 * and sockets, then compare the Ending and count the requests received.
 */
#include "net/Ask.h"
#include "net/playback/CommandScheduler.h"
#include "protocol/collection/DeckCommands.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/match/Turns.h"
#include "protocol/session/SequencedCommand.h"
#include "tests/net/OnlineTest.h"

namespace {
using Serves = server::GameServer::Reply;

class AskTest : public OnlineTest {
 protected:
  AskTest() {
    SignIn();
    // EXPECT and not ASSERT, since ASSERT returns from the function and can't be used in a
    // constructor. The same goes for EndOf, which has a result.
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
  // How the server treats the request, what happens once it has arrived, and the ending due.
  // Silence has two endings: TimedOut when the time runs out, CutOff when the connection breaks
  // first.
  const struct {
    Serves serves;
    std::function<void()> then;
    Ending ending;
  } cases[] = {
      {Serves::Normal, [] {}, Ending::Answered},
      {Serves::Error, [] {}, Ending::Refused},
      {Serves::Failure, [] {}, Ending::Refused},
      {Serves::None, [this] { Skip(10.5); }, Ending::TimedOut},
      {Serves::None, [this] { server->CutSockets(); }, Ending::CutOff},
  };
  size_t sent = 0;
  for (const auto& [serves, then, ending] : cases) {
    // Also raises the number of requests expected in total: one per round, although two are asked.
    SCOPED_TRACE(++sent);
    server->replies["CreateDeckRequest"] = serves;
    around.popups.clear();
    const FailureNotice notice{"No Deck", "There is none."};
    // The second is equal to the first and still joins it: one request, the same ending for both,
    // and one popup in place of two.
    const auto first = Create({.Failure = notice}), second = Create({.Failure = notice});
    ASSERT_TRUE(PlayUntil([&] { return Received("CreateDeckRequest").size() >= sent; }));
    then();
    EXPECT_EQ(EndOf(first), ending);
    EXPECT_EQ(EndOf(second), ending);
    EXPECT_EQ(Received("CreateDeckRequest").size(), sent);
    EXPECT_EQ(around.popups.size(), ending == Ending::Answered ? 0u : 1u);
  }
}

TEST_F(AskTest, WhoeverHearsTheAnswerMayAskTheSameAgain) {
  Asked<CreateDeckResponse> again;
  Listen<CreateDeckResponse>([&](const auto&) {
    // Asks while the first answer is being handed out. That request must no longer count as under
    // way, or this one would join it and get the same deck. The condition keeps the second answer
    // from asking a third time.
    if (!again) again = Create();
  });
  const auto first = Create();
  EXPECT_EQ(EndOf(first), Ending::Answered);
  EXPECT_EQ(EndOf(again), Ending::Answered);
  EXPECT_NE(again.Value().Answer.Deck.Id, first.Value().Answer.Deck.Id);
}

TEST_F(AskTest, WhatCantBeSentIsToldByTheAlertAlone) {
  device.assumedReachability = Reachability::None;
  // No failure text was given, so the popup is the connection's own alert, and there is no second
  // one.
  EXPECT_EQ(EndOf(Create()), Ending::NotSent);
  ASSERT_EQ(around.popups.size(), 1u);
  EXPECT_EQ(around.popups[0]->Title, "No Internet Connection!");
}

TEST_F(AskTest, OneOfAKindIsUnderWayAtATime) {
  server->delays["CreateDeckRequest"] = TimeSpan::FromSeconds(1);
  // The subjects differ, so these are two requests and not a shared one. The second isn't sent
  // until the first has its answer, as the count halfway through the delay shows.
  const auto first = Create({.Subject = "a"}), second = Create({.Subject = "b"});
  Play(0.5);
  EXPECT_EQ(Received("CreateDeckRequest").size(), 1u);
  EXPECT_EQ(EndOf(first), Ending::Answered);
  EXPECT_FALSE(second.Ended());
  EXPECT_EQ(EndOf(second), Ending::Answered);
  EXPECT_NE(first.Value().Answer.Deck.Id, second.Value().Answer.Deck.Id);

  // What waited for its turn ends with the connection, and is in no later session.
  const auto third = Create({.Subject = "a"}), fourth = Create({.Subject = "b"});
  Play(0.5);
  server->CutSockets();
  EXPECT_EQ(EndOf(third), Ending::CutOff);
  EXPECT_EQ(EndOf(fourth), Ending::CutOff);
  EXPECT_TRUE(PlayUntilConnected());
  Play(2);
  // Two from before the cut-off pair and the third; the fourth was not sent, even after two more
  // seconds in the new session.
  EXPECT_EQ(Received("CreateDeckRequest").size(), 3u);
}

TEST_F(AskTest, OfWishesOnlyTheNewestCounts) {
  server->delays["CreateDeckRequest"] = TimeSpan::FromSeconds(1);
  const auto choose = [this] {
    return Create({.Failure = {"No Deck", "There is none."}, .IsWish = true});
  };
  // The first is sent at once and the second waits. The third takes the second's place, which
  // therefore ends as NotSent, leaving two wishes.
  const auto first = choose(), second = choose(), third = choose();
  EXPECT_EQ(EndOf(second), Ending::NotSent);
  EXPECT_EQ(Wishes(view).size(), 2u);
  // They outlive the connection.
  Play(0.5);
  // Cuts the connection before the delayed answer. The first wish is sent again afterwards, which
  // with the third makes three requests.
  server->CutSockets();
  EXPECT_EQ(EndOf(third), Ending::Answered);
  EXPECT_EQ(EndOf(first), Ending::Answered);
  EXPECT_TRUE(Wishes(view).empty());
  EXPECT_EQ(Received("CreateDeckRequest").size(), 3u);

  // Nobody hears of an older one's failure.
  server->replies["CreateDeckRequest"] = Serves::Error;
  // The fifth is newer, so the refusal of the fourth stays silent. The fifth has nothing after it,
  // and its refusal is shown.
  const auto fourth = choose(), fifth = choose();
  EXPECT_EQ(EndOf(fourth), Ending::Refused);
  EXPECT_TRUE(around.popups.empty());
  EXPECT_EQ(EndOf(fifth), Ending::Refused);
  EXPECT_EQ(around.popups.size(), 1u);
}

TEST_F(AskTest, AWishWaitsForAConnection) {
  device.assumedReachability = Reachability::None;
  server->CutSockets();
  Play(0.5);
  const auto first = Create({.IsWish = true}), second = Create({.IsWish = true});
  EXPECT_EQ(EndOf(first), Ending::NotSent);
  ASSERT_EQ(around.popups.size(), 1u);
  EXPECT_EQ(around.popups[0]->Title, "No Internet Connection!");
  // Twice as long as an ordinary request would last; a wish has no such limit while it waits for a
  // connection.
  Skip(20);
  EXPECT_FALSE(second.Ended());
  device.assumedReachability = Reachability::LocalNetwork;
  EXPECT_EQ(EndOf(second), Ending::Answered);
  EXPECT_EQ(Received("CreateDeckRequest").size(), 1u);
}

TEST_F(AskTest, WhatIsGivenUpIsNotSentLater) {
  // The closed socket and the silent server keep the client from getting a new session, so the
  // request waits unsent until its time is up.
  server->silent = true;
  Connection().Debug_CloseSocket();
  const auto asked = Create();
  Skip(10.5);
  EXPECT_EQ(EndOf(asked), Ending::TimedOut);
  server->silent = false;
  EXPECT_TRUE(PlayUntilConnected());
  Play(1);
  EXPECT_TRUE(Received("CreateDeckRequest").empty());
}

TEST_F(AskTest, APaymentWithoutAnswerEndsWithTheNextSession) {
  server->delays["CreateDeckRequest"] = TimeSpan::FromSeconds(12);
  int64_t balance = 5;
  // Lets the ask compare the balance before the request with that of the next session. Still 5
  // means that nothing was paid, so it ends as CutOff; the fall from 5 to 2 further down gives
  // Unheard.
  const auto pays = [&] { return balance; };
  const auto paid = Create({.Pays = pays});
  Play(9);
  EXPECT_TRUE(Connection().IsConnected());
  EXPECT_TRUE(PlayUntil([this] { return !Connection().IsConnected(); }));
  EXPECT_FALSE(paid.Ended());
  EXPECT_TRUE(around.popups.empty());
  // Holds up the next session. Its balance can't be judged while the databases load, so the
  // payment has to stay open until they are done.
  around.databasesLoading = true;
  Play(5);
  EXPECT_FALSE(paid.Ended());
  around.databasesLoading = false;
  EXPECT_EQ(EndOf(paid), Ending::CutOff);
  EXPECT_TRUE(Connection().IsConnected());
  ASSERT_EQ(around.popups.size(), 1u);
  EXPECT_EQ(around.popups[0]->Title, "Connection Lost");
  // The old session's request is never carried out.
  server->delays.clear();
  const auto again = Create({.Pays = pays});
  EXPECT_EQ(EndOf(again), Ending::Answered);

  // It has been carried out; only the answer was lost.
  server->replies["CreateDeckRequest"] = Serves::None;
  const auto unheard = Create({.Pays = pays});
  // Lets the request reach the server before the balance changes, so that the ask has the old 5 to
  // compare with.
  Play(0.5);
  balance = 2;
  server->CutSockets();
  EXPECT_EQ(EndOf(unheard), Ending::Unheard);
}

TEST_F(AskTest, AnAnswerThatWaitsForTheMatchsQueueHasCome) {
  auto& queue = Service<CommandScheduler>();
  queue.EnqueueCommand(
      {SequencedCommand{{}, CommandSequenceData{0, 15000}, SetPlayerTurnCommand{}}, "", ""});
  // The answer stands in the queue behind a turn that takes longer than the 12 seconds skipped
  // below. As the server itself stays silent, this is the answer that ends the ask, and the
  // waiting time must not end it first.
  queue.EnqueueCommand({MatchJoinResponse{}, "", ""});
  server->replies["MatchJoinRequest"] = Serves::None;
  const auto asked = Ask<MatchJoinResponse>(view, MatchJoinRequest{});
  Skip(12);
  EXPECT_FALSE(asked.Ended());
  EXPECT_TRUE(PlayUntil([&] { return asked.Ended(); }));
  EXPECT_EQ(asked.Value().How, Ending::Answered);
}

TEST_F(AskTest, TheNextPlayerHearsNothingOfIt) {
  server->replies["CreateDeckRequest"] = Serves::None;
  // The ask still ends, as CutOff, but its failure handler must not run after the log-out.
  // Skipping past the waiting time shows that no late popup comes either.
  const auto asked = Create({.OnFailure = [](const auto&) { FAIL(); }});
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_EQ(EndOf(asked), Ending::CutOff);
  Skip(10.5);
  EXPECT_TRUE(around.popups.empty());
}
}  // namespace
