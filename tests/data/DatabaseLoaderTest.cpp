/*
 * Drives the loader of the game's databases, both with answers made up on the spot and through a
 * real connection to the test server. One request brings a batch of responses, which the loader
 * dispatches as events: those that others depend on at once, the rest spread over frames. Until
 * that is finished the databases count as loading, and a connection attempt succeeds only with
 * them. A failure, a cut or a timeout therefore ends in a new connection and a new request. The
 * last test covers the services that wait for such data.
 */
#include "data/DatabaseLoader.h"
#include "data/DatabaseService.h"
#include "data/game/NewsFeedService.h"
#include "data/player/PlayerInfoService.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/menu/Articles.h"
#include "protocol/session/ChangeScene.h"
#include "protocol/session/Session.h"
#include "tests/net/OnlineTest.h"

namespace {
using testing::ElementsAre;

/// The loader with a server that answers when the test lets it.
class DatabaseLoaderTest : public OnlineTest {
 protected:
  DatabaseLoaderTest() {
    around.Destroy();
    Frame();
    Hear<GetPlayerStatsResponse>("player");
    Hear<GetClientCardsResponse>("cards");
    Hear<GetFeedArticlesResponse>("feed");
    Hear<TrackArticleResponse>("track");
    Hear<HeartbeatResponse>("heartbeat");
  }
  template <class E>
  void Hear(const char* name) {
    // Only the pointer is captured, so the name must outlive the listener, as a string literal
    // does.
    Listen<E>([this, name](const E&) { heard.push_back(name); });
  }
  void Answer(std::vector<std::string> names) {
    DatabaseInitializationResponse response;
    for (const std::string& name : names) {
      // The doubled braces are fmt's way to write single ones. The name "X" gives
      // {"command_type":"X","command_data":{}}, so each response arrives with its default values.
      response.ResponseBatch.push_back(
          fmt::format(R"({{"command_type":"{}","command_data":{{}}}})", name));
    }
    view.DispatchEvent(response);
  }

  DatabaseLoader& loader = Service<DatabaseLoader>();
  std::vector<std::string> heard;
};

TEST_F(DatabaseLoaderTest, TellsWhatOthersNeedFirstAndTheRestFrameByFrame) {
  // Stats and cards are told first, in the loader's own order and not in that of the batch. The
  // rest keeps the batch's order: heartbeat goes out within this call, then feed and track in
  // later frames. The unknown name is skipped and costs no frame.
  Answer({"HeartbeatResponse", "GetClientCardsResponse", "NoSuchResponse",
          "GetFeedArticlesResponse", "GetPlayerStatsResponse", "TrackArticleResponse"});
  EXPECT_THAT(heard, ElementsAre("player", "cards", "heartbeat"));
  Frame();
  EXPECT_THAT(heard, ElementsAre("player", "cards", "heartbeat", "feed"));
  EXPECT_TRUE(loader.DatabasesLoading());
  Frame();
  Frame();
  EXPECT_EQ(heard.back(), "track");
  EXPECT_FALSE(loader.DatabasesLoading());

  // Nothing is left for later frames here, so loading is over when the call returns.
  Answer({"GetPlayerStatsResponse"});
  EXPECT_FALSE(loader.DatabasesLoading());
}

TEST_F(DatabaseLoaderTest, NothingOfTheLastPlayerArrivesAfterHisLogOut) {
  Answer({"GetFeedArticlesResponse", "TrackArticleResponse", "HeartbeatResponse"});
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(loader.DatabasesLoading());
  Play(0.1);
  // Feed was the first of the rest and went out within Answer. The other two were still queued at
  // the log-out and are dropped.
  EXPECT_THAT(heard, ElementsAre("feed"));
}

TEST_F(DatabaseLoaderTest, TheyAreDueUntilASessionHasBroughtThem) {
  using Reply = server::GameServer::Reply;
  const auto requests = [this] { return Received("DatabaseInitializationRequest").size(); };
  // Without a network nothing can be fetched, so going to the menu leaves the databases due.
  device.assumedReachability = Reachability::None;
  view.DispatchEvent(TransitionSceneEvent{.ToScene = "MainMenuMapScene"});
  EXPECT_TRUE(loader.DatabasesLoading());
  device.assumedReachability = Reachability::LocalNetwork;

  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  EXPECT_FALSE(loader.DatabasesLoading());
  EXPECT_EQ(requests(), 1u);
  // The startup requests of the services travel inside this one request as plain JSON, not as
  // messages of their own.
  EXPECT_NE(Received("DatabaseInitializationRequest")
                .front()
                .text.find(R"({"command_type":"GetFeedArticlesRequest","command_data":{}})"),
            std::string::npos);

  for (const Reply reply : {Reply::Failure, Reply::Error, Reply::None}) {
    SCOPED_TRACE(int(reply));
    server->replies["DatabaseInitializationRequest"] = reply;
    const int ignored = Logged("Ignoring RequestDatabaseLoad");
    loader.RequestDatabases();
    // The first request is still pending, so the second is ignored and only logged.
    loader.RequestDatabases();
    EXPECT_EQ(Logged("Ignoring RequestDatabaseLoad"), ignored + 1);
    // Silence is noticed only by a timeout: shortly afterwards the connection still stands, and it
    // is dropped once more than ten seconds have passed. The other two replies end it without any
    // skip.
    if (reply == Reply::None) {
      Play(0.2);
      EXPECT_TRUE(Connection().IsConnected());
      Skip(10.1);
    }
    // It is a failed attempt to connect, and the next one brings the data.
    ASSERT_TRUE(PlayUntil([this] { return !Connection().IsConnected(); }));
    EXPECT_TRUE(loader.DatabasesLoading());
    EXPECT_GT(Logged("--> ShowAlertPopups::RemoteServerNotReachable"), 0);
    // The replies must be normal again before time moves on, or the next attempt would fail like
    // the last.
    server->replies.clear();
    Skip(2);
    ASSERT_TRUE(PlayUntilConnected());
    EXPECT_FALSE(loader.DatabasesLoading());
  }

  server->replies["DatabaseInitializationRequest"] = Reply::None;
  // This is the count once the coming request has arrived. The socket is closed only then, so the
  // request is lost on the server's side and exactly one more has to follow.
  const size_t before = requests() + 1;
  loader.RequestDatabases();
  ASSERT_TRUE(PlayUntil([&] { return requests() == before; }));
  Connection().Debug_CloseSocket();
  server->replies.clear();
  ASSERT_TRUE(PlayUntilConnected());
  EXPECT_EQ(requests(), before + 1);
  EXPECT_FALSE(loader.DatabasesLoading());
}

TEST_F(DatabaseLoaderTest, ACutWhileTheyAreToldBringsThemAnew) {
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  loader.RequestDatabases();
  // The cut must fall between the first and the last part of the batch, while responses are still
  // queued.
  ASSERT_TRUE(PlayUntil([this] { return loader.IsTelling(); }));
  server->CutSockets();
  ASSERT_TRUE(PlayUntil([this] { return !Connection().IsConnected(); }));
  EXPECT_FALSE(states.back());
  EXPECT_TRUE(loader.DatabasesLoading() && !loader.IsTelling());
  ASSERT_TRUE(PlayUntilConnected());
  // One came with the sign-in, one was asked for above, and one followed the cut.
  EXPECT_EQ(Received("DatabaseInitializationRequest").size(), 3u);
}

TEST_F(DatabaseLoaderTest, ABusyServerIsGivenMoreTimeWithEachAttempt) {
  for (const char* request : {"SessionStartRequest", "DatabaseInitializationRequest"}) {
    // Twelve seconds is longer than the ten or so after which an unanswered request was given up
    // above, so connecting works only if later attempts wait longer.
    server->delays[request] = TimeSpan::FromSeconds(12);
  }
  SignIn();
  EXPECT_TRUE(PlayUntilConnected());
}

TEST_F(DatabaseLoaderTest, NothingOvertakesThem) {
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  // The heartbeat from the sign-in has to be over before the list is cleared, or it would be taken
  // for the answer to the one sent below.
  ASSERT_TRUE(PlayUntil([this] { return !heard.empty() && heard.back() == "heartbeat"; }));
  heard.clear();
  loader.RequestDatabases();
  Connection().SendCommand(HeartbeatRequest{});
  const auto isAnswered = [this] { return std::ranges::count(heard, "heartbeat") > 0; };
  // Both waits also end when the heartbeat is answered. If it overtakes the batch they stop early
  // and the check after them fails, instead of running into a time limit.
  ASSERT_TRUE(PlayUntil([&] { return loader.IsTelling() || isAnswered(); }));
  EXPECT_TRUE(PlayUntil([&] { return !loader.IsTelling() || isAnswered(); }));
  EXPECT_FALSE(isAnswered());
  EXPECT_TRUE(PlayUntil(isAnswered));
}

TEST_F(DatabaseLoaderTest, TheWayToTheMenuMayBeginAsTheyHaveCome) {
  SignIn();
  ASSERT_TRUE(PlayUntil([this] { return Connection().IsConnecting() && loader.IsTelling(); }));
  // The batch can be finished while the connection is still being made. A change of scene in this
  // gap must not disturb the attempt.
  ASSERT_TRUE(PlayUntil([this] { return !loader.IsTelling(); }));
  ASSERT_TRUE(Connection().IsConnecting());
  view.DispatchEvent(TransitionSceneEvent{.ToScene = "MainMenuMapScene"});
  EXPECT_TRUE(PlayUntilConnected());
}

TEST_F(DatabaseLoaderTest, WhatTheServerFailedToTellIsAskedForAgain) {
  const auto& news = Service<NewsFeedService>();
  // Only this one part of the batch fails, which doesn't break the connection: the news are asked
  // for again on their own.
  server->replies["GetFeedArticlesRequest"] = server::GameServer::Reply::Failure;
  SignIn();
  ASSERT_TRUE(PlayUntil([this] { return Connection().IsConnecting() && loader.IsTelling(); }));
  const auto requests = [this] { return Received("GetFeedArticlesRequest").size(); };
  ASSERT_TRUE(PlayUntil([&] { return requests() == 2; }));
  Play(5);
  EXPECT_EQ(requests(), 2u) << "it is given more time";
  server->replies.clear();
  EXPECT_TRUE(PlayUntil([&] { return news.IsLoaded(); }));
  // Once the news are loaded the repeating stops, so a whole minute brings no fourth request.
  Play(60);
  EXPECT_EQ(requests(), 3u);
}

/// Needs two answers before it has all of its data.
struct Weather : DatabaseService {
  std::vector<AnyCommand> GetStartupCommands() override { return {HeartbeatRequest{}}; }
  bool IsLoaded() const override { return sun && rain; }
  void Unload() override {
    // Cleared before the base class unloads, so that IsLoaded() is already false for whatever runs
    // in there.
    sun = rain = false;
    DatabaseService::Unload();
  }
  // Takes sun or rain by reference. ExecuteLoad runs after either one, so it is called once with
  // half of the data, and those who wait must not be told then.
  void Learn(bool& what) {
    what = true;
    ExecuteLoad();
  }
  bool sun = false, rain = false;
};

TEST_F(DatabaseLoaderTest, WhoeverWaitsForAServiceGoesOnOnceItHasAllItsData) {
  auto& weather = container.Add<Weather>();
  std::vector<std::string> told;
  const auto wait = [&](Component& who, const char* name) {
    DatabaseSeviceMethods::WhenLoaded(weather, who,
                                      [&told, name](Weather&) { told.push_back(name); });
  };
  Component& asleep = Object::Create("asleep", &container).Add<Component>();
  asleep.GetObject().SetActive(false);
  Component& leaving = Object::Create("leaving", &container).Add<Component>();
  wait(asleep, "asleep");
  wait(leaving, "leaving");
  wait(view, "view");
  weather.Request([&] { told.push_back("request"); });
  // Switched off after its wait began, so it is never told, not even when all data is there.
  leaving.GetObject().SetActive(false);
  weather.Learn(weather.sun);
  Frame();
  // Whoever was inactive when the wait began is called without the data. The others still wait,
  // because rain is missing.
  EXPECT_THAT(told, ElementsAre("asleep"));
  weather.Learn(weather.rain);
  // A request is answered within Learn, while a waiting component hears of it in the next frame.
  EXPECT_EQ(told.back(), "request");
  Frame();
  EXPECT_THAT(told, ElementsAre("asleep", "request", "view"));
  weather.Request([&] { told.push_back("at once"); });
  EXPECT_EQ(told.back(), "at once");

  // Unloading forgets both halves, so a new request has to wait for sun and rain again.
  weather.Unload();
  weather.Request([&] { told.push_back("again"); });
  EXPECT_EQ(told.back(), "at once");
  weather.Learn(weather.sun);
  weather.Learn(weather.rain);
  EXPECT_EQ(told.back(), "again");
}
}  // namespace
