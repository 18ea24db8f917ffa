/*
 * Runs a NetworkedConnection against a GameServer in the same process and takes it through cut
 * sockets, refusals, silence, lost networks and logouts. A typical test signs in, plays frames
 * until the session stands, disturbs the server or the device, and then compares the state of the
 * line, the announced `states`, the pop-ups and what the server received. Play moves client and
 * server together, whereas Skip moves only the client, which is how a test gets past a pause
 * between two attempts.
 */
#include "engine/device/LocalIdentity.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/Turns.h"
#include "tests/net/OnlineTest.h"
#include "ui/popups/PopUpScreen.h"

namespace {
using server::GameServer;
using testing::ElementsAre;
using testing::HasSubstr;

class ConnectionTest : public OnlineTest {
 protected:
  // Suits only a session that has had no queued command yet, since it waits for sync id 1. A
  // failed ASSERT leaves this helper but not the test that called it.
  void BeginMatch() {
    server->LatestPlayer()->Play(SetRoundNumCommand{.value = 1});
    ASSERT_TRUE(PlayUntil([this] { return Connection().LastSyncId == 1; }));
  }
  // What the presence manager does.
  void RejoinMatches() {
    // Has to be set up before the session starts, because a response that has already gone by
    // isn't heard.
    Listen<SessionStartResponse>([this](const SessionStartResponse& answer) {
      if (answer.RejoinMatch) {
        Connection().SendCommand(MatchRejoinRequest{.LastSyncId = Connection().LastSyncId});
      }
    });
  }
  std::vector<std::string> ReceivedNames() const {
    std::vector<std::string> names;
    for (const auto& each : server->received) names.push_back(each.name);
    return names;
  }
};

TEST_F(ConnectionTest, WaitsForAPlayerAndKeepsTheSessionAlive) {
  around.databasesLoading = true;
  Connection();
  ASSERT_TRUE(PlayUntil([this] { return Logged("Socket opened") == 1; }));
  EXPECT_TRUE(Received("SessionStartRequest").empty());

  SignIn();
  ASSERT_TRUE(PlayUntil([this] { return !states.empty(); }));
  EXPECT_THAT(states, ElementsAre(true));
  // The session is announced as soon as the server has accepted it, but the line still counts as
  // connecting until the databases have loaded. A listener to the event therefore can't take
  // `true` to mean IsConnected.
  EXPECT_TRUE(Connection().IsConnecting() && !Connection().IsConnected());
  EXPECT_EQ(around.databaseRequests, 1);
  const std::string start = Received("SessionStartRequest").at(0).text;
  EXPECT_THAT(start, HasSubstr("\"Uid\":\"" + device.identity->CurrentUser()->id));
  EXPECT_THAT(start, HasSubstr("\"ProtocolVersion\":64,\"Platform\":\"android\""));

  around.databasesLoading = false;
  ASSERT_TRUE(PlayUntilConnected());
  for (size_t beats = 1; beats < 4; ++beats) {
    ASSERT_TRUE(PlayUntil([&] { return Received("HeartbeatRequest").size() == beats; }));
    // Leaves time for the answer to this heartbeat before the client's clock jumps ahead to the
    // next one; the ping below is measured from such answers.
    Play(0.1);
    Skip(10);
  }
  EXPECT_GT(NetworkedConnection::medianPing(), 0);
}

TEST_F(ConnectionTest, ComesBackByItself) {
  SignIn();
  DateTime now = DateTime::UtcNow();
  DateTime::SetClock([&] { return now; });
  // The date jumps between the pause and the return, so the world sees the time as spent in the
  // background. 31 seconds cost the connection, while the 30 at the end of the test don't.
  const auto stayAway = [&](double seconds) {
    world.Pause(true);
    now = now + TimeSpan::FromSeconds(seconds);
    world.Pause(false);
  };
  // `atOnce` tells whether the line is back within half a second of its loss. After a lost server
  // or socket the client pauses first; when it drops the line itself, it starts anew without a
  // pause.
  const struct {
    const char* name;
    bool atOnce;
    std::function<void()> cause;
  } troubles[] = {
      {"the server was killed", false, [&] { StartServer(); }},
      {"a cut socket", false, [&] { server->CutSockets(); }},
      {"31 seconds in the background", true, [&] { stayAway(31); }},
      {"no answer", true, [&] { Connection().BeginAnew(); }},
      {"another network", true,
       [&] {
         view.DispatchEvent(
             NetworkReachabilityChanged{Reachability::CarrierData, Reachability::LocalNetwork});
       }},
  };
  ASSERT_TRUE(PlayUntilConnected());
  for (const auto& [name, atOnce, cause] : troubles) {
    states.clear();
    cause();
    ASSERT_TRUE(PlayUntil([this] { return !Connection().IsConnected(); })) << name;
    EXPECT_EQ(Connection().State(), LineState::Coming) << name;
    const Seconds lost = world.Time().realNow;
    ASSERT_TRUE(PlayUntilConnected()) << name;
    // Checks both directions: the first two troubles must take at least half a second, the other
    // three less.
    EXPECT_EQ(world.Time().realNow - lost < 0.5, atOnce) << name;
    EXPECT_THAT(states, ElementsAre(false, true)) << name;
    EXPECT_EQ(around.scene, "MainMenuMapScene") << name;
  }
  stayAway(30);
  EXPECT_TRUE(Connection().IsConnected());
}

TEST_F(ConnectionTest, ALineThatBreaksAgainIsToldAfterTheFifthTime) {
  SignIn();
  server->silent = true;
  Connection();
  // The silent server takes each request without answering, so every attempt gets as far as the
  // session start before its socket is cut. Five go by without a pop-up, and the sixth request
  // finds one open.
  for (size_t attempt = 1; attempt <= 5; ++attempt) {
    ASSERT_TRUE(PlayUntil([&] { return Received("SessionStartRequest").size() == attempt; }));
    EXPECT_TRUE(Connection().IsConnecting()) << attempt;
    EXPECT_TRUE(around.popups.empty()) << attempt;
    server->CutSockets();
    Play(0.1);
    Skip(1);  // the pause is as short as the first time
  }
  ASSERT_TRUE(PlayUntil([this] { return Received("SessionStartRequest").size() == 6; }));
  EXPECT_EQ(around.popups.size(), 1u);
  server->silent = false;
  // The sixth request has already been met with silence, so it is cut as well, and the next
  // attempt finds a server that answers. The alert must then go away without a button being
  // pressed.
  server->CutSockets();
  EXPECT_TRUE(PlayUntilConnected());
  EXPECT_EQ(Connection().currentAlert(), eAlertType::None);
}

TEST_F(ConnectionTest, ARefusalIsToldAlsoWhileTheLastAlertIsClosing) {
  SignIn();
  server->refusal = "Closed for cleaning.";
  Connection();
  // The refusal stays in force, so after each press another pop-up has to come, although `popups`
  // still holds the earlier ones: the count goes from 1 to 3.
  for (size_t alerts = 1; alerts < 4; ++alerts) {
    ASSERT_TRUE(PlayUntil([&] { return around.popups.size() == alerts; }));
    // Each stays as long as its pop-up is on its way out, which is for ever here.
    around.popups.back()->Data.ButtonActions.at(0)(view.GetObject().GetOrAdd<PopUp>());
  }
}

TEST_F(ConnectionTest, ARefusalOfTheSessionThatRunsIsIgnored) {
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  server->LatestPlayer()->Send(SessionStartResponse{.Error = "too late"});
  // Makes sure that the late refusal has been handled before the command goes out; only then does
  // its arrival show that the session has survived.
  ASSERT_TRUE(PlayUntil([this] { return Logged("too late") > 0; }));
  Connection().SendCommand(MatchPlayRankedRequest{});
  EXPECT_TRUE(PlayUntil([this] { return !Received("MatchPlayRankedRequest").empty(); }));
}

TEST_F(ConnectionTest, MovesArriveOnceAndOnlyInTheirOwnMatch) {
  SignIn();
  RejoinMatches();
  ASSERT_TRUE(PlayUntilConnected());
  BeginMatch();

  server->CutSockets();
  ASSERT_TRUE(PlayUntil([this] { return !Connection().IsConnected(); }));
  bool refused = false;
  // The failure callback runs before SendCommand returns, yet the move is kept and arrives once in
  // a later session. A caller must not take the callback to mean that the move is lost.
  Connection().SendCommand(MoveCardCommand{{.TurnIndex = 3}, 7, 8}, [&] { refused = true; });
  EXPECT_TRUE(refused);
  // Played while the client is away, so sync id 2 can reach it only through the rejoin.
  server->LatestPlayer()->Play(SetRoundNumCommand{.value = 2});
  ASSERT_TRUE(PlayUntil([this] { return Connection().IsConnecting(); }));
  Connection().SendCommand(PassTurnCommand{.TurnIndex = 3});  // while the socket opens
  ASSERT_TRUE(PlayUntilConnected());
  ASSERT_TRUE(PlayUntil([this] { return Connection().LastSyncId == 2; }));
  EXPECT_EQ(Received("MoveCardCommand").size(), 1u);
  EXPECT_EQ(Received("PassTurnCommand").size(), 1u);
  EXPECT_GT(Received("MoveCardCommand")[0].session, Received("SessionStartRequest")[0].session);

  // The match has ended in the meantime, or somebody else plays now.
  for (const bool loggedOut : {false, true}) {
    const size_t sessions = Received("SessionStartRequest").size();
    server->CutSockets();
    ASSERT_TRUE(PlayUntil([this] { return !Connection().IsConnected(); }));
    // Kept at first like the move above, but it must not reach the server once the match is over
    // or the player has logged out.
    Connection().SendCommand(SelectCardCommand{.card_id = 5});
    server->LatestPlayer()->EndMatch();
    if (loggedOut) {
      Connection().LogOutAndExitToConnectionLanding();
      EXPECT_EQ(around.scene, "ConnectionLandingScene");
      // With the id back at -1, the next player doesn't carry on from a position in somebody
      // else's match.
      EXPECT_EQ(Connection().LastSyncId, -1);
      SignIn();
      Connection().ToggleAutoConnect(true);
    }
    ASSERT_TRUE(PlayUntilConnected());
    // Gives a command that was wrongly kept the time to arrive; right after connecting, an empty
    // list would prove little.
    Play(0.1);
    EXPECT_EQ(Received("SessionStartRequest").size(), sessions + 1);
    EXPECT_TRUE(Received("SelectCardCommand").empty()) << loggedOut;
  }
}

TEST_F(ConnectionTest, WhatThePlayerDidArrivesInHisOrder) {
  SignIn();
  RejoinMatches();
  ASSERT_TRUE(PlayUntilConnected());
  BeginMatch();
  server->CutSockets();
  ASSERT_TRUE(PlayUntil([this] { return !Connection().IsConnected(); }));
  const size_t before = server->received.size();
  Connection().SendCommand(GetPlayableCardSlotsCommand{{.TurnIndex = 3}, 7});
  Connection().SendCommand(MoveCardCommand{{.TurnIndex = 3}, 7, 8});
  Connection().SendCommand(CardDragCanceledCommand{{.TurnIndex = 3}, 9});
  Connection().SendCommand(PassTurnCommand{.TurnIndex = 3});
  // Six are the session start, the rejoin and the four commands. The wait accepts more, so
  // whatever follows them, such as a heartbeat, is cut off below before the order is compared.
  ASSERT_TRUE(PlayUntil([&] { return server->received.size() >= before + 6; }));
  std::vector<std::string> names = ReceivedNames();
  names.erase(names.begin(), names.begin() + long(before));
  names.resize(6);
  EXPECT_THAT(
      names, ElementsAre("SessionStartRequest", "MatchRejoinRequest", "GetPlayableCardSlotsCommand",
                         "MoveCardCommand", "CardDragCanceledCommand", "PassTurnCommand"));
}

TEST_F(ConnectionTest, ARefusalOrSilenceIsNotTheEnd) {
  SignIn();
  server->refusal = "Maintenance";
  Connection();
  ASSERT_TRUE(PlayUntil(
      [this] { return Logged("Could not establish remote session, error = Maintenance") == 1; }));
  // Each time it waits longer.
  Play(0.2);
  // About 1.4 seconds after the refusal there must be no second attempt yet. The next one is
  // awaited with PlayUntil, so only this lower bound is strict.
  Skip(1);
  Play(0.2);
  EXPECT_EQ(Received("SessionStartRequest").size(), 1u);
  Skip(1);
  ASSERT_TRUE(PlayUntil([this] { return Received("SessionStartRequest").size() == 2; }));

  server->refusal.clear();
  server->silent = true;
  Play(0.2);
  Skip(4);
  ASSERT_TRUE(PlayUntil([this] { return Received("SessionStartRequest").size() == 3; }));
  bool failed = false;
  // The server has taken the third request and says nothing, so the command can't go out. Once the
  // client has given up waiting, the callback must report the failure and the line must no longer
  // count as connecting.
  Connection().SendCommand(SelectCardCommand{.card_id = 5}, [&] { failed = true; });
  Skip(10);
  ASSERT_TRUE(PlayUntil([&] { return failed; }));
  EXPECT_FALSE(Connection().IsConnecting());
  // Holds for an empty list too; what matters is that `true` was never announced.
  EXPECT_THAT(states, testing::Each(false));

  server->silent = false;
  Skip(8);
  EXPECT_TRUE(PlayUntilConnected());
}

TEST_F(ConnectionTest, WhatIsSentTooEarlyWaitsForTheSession) {
  std::string how;
  // `how` is cleared first, so an empty string means that neither callback has run and the command
  // is still waiting. With nobody signed in it fails immediately; afterwards it stays undecided
  // even when the socket is open, and goes out only with the session.
  const auto send = [&] {
    how.clear();
    Connection().SendCommand(
        MatchPlayRankedRequest{}, [&] { how = "failed"; }, [&] { how = "sent"; });
  };
  send();
  EXPECT_EQ(how, "failed") << "nobody is signed in";
  SignIn();
  send();
  ASSERT_TRUE(PlayUntil([this] { return Logged("Socket opened") == 1; }));
  EXPECT_EQ(how, "");
  ASSERT_TRUE(PlayUntilConnected());
  ASSERT_TRUE(PlayUntil([this] { return server->received.size() == 3; }));
  EXPECT_EQ(how, "sent");
  // A single MatchPlayRankedRequest shows that the one that failed before the sign-in wasn't kept.
  EXPECT_THAT(ReceivedNames(),
              ElementsAre("SessionStartRequest", "MatchPlayRankedRequest", "HeartbeatRequest"));
}

TEST_F(ConnectionTest, BrokenMessagesAreLeftOut) {
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  for (const char* broken :
       {"", "{", "[]", R"({"command_type":"NoSuchCommand","command_data":{}})",
        R"({"command_type":"SequencedCommand","command_data":{"command_header":null}})",
        R"({"command_type":"SetRoundNumCommand","command_data":{"value":[]}})"}) {
    server->SendText(broken);
  }
  // Comes behind the broken messages on the same line, so reaching sync id 1 shows that they were
  // passed over without ending the session.
  BeginMatch();
  EXPECT_TRUE(Connection().IsConnected());
}

TEST_F(ConnectionTest, OnlyQueuedCommandsMoveTheSyncId) {
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  // Of the ids 12, 11 and 0 only 11 may count: the timer command doesn't move the id, and the last
  // round command is heard but doesn't set it back to 0.
  server->SendText(
      R"({"command_type":"SetPlayerTurnTimerCommand","command_data":{},"SessionId":1,"syncId":12})");
  server->SendText(
      R"({"command_type":"SetRoundNumCommand","command_data":{},"SessionId":1,"syncId":11})");
  server->SendText(
      R"({"command_type":"SetRoundNumCommand","command_data":{},"SessionId":1,"syncId":0})");
  int heard = 0;
  Listen<SetRoundNumCommand>([&](const auto&) { ++heard; });
  ASSERT_TRUE(PlayUntil([&] { return heard == 2; }));
  EXPECT_EQ(Connection().LastSyncId, 11);
}

TEST_F(ConnectionTest, OnePopupForEachReasonAndNoneForMoves) {
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  device.assumedReachability = Reachability::None;
  int failed = 0, closed = 0;
  const auto fail = [&] { ++failed; };
  Listen<NetworkReachabilityPopUpClosed>([&](const auto&) { ++closed; });
  Connection().SendCommand(PassTurnCommand{}, fail);
  Connection().SendCommand(HeartbeatRequest{}, fail);
  EXPECT_TRUE(around.popups.empty());
  // The move and the heartbeat above fail silently. Of these three requests only the first opens a
  // pop-up, but all five callbacks run before SendCommand returns.
  for (int i = 0; i < 3; ++i) Connection().SendCommand(MatchPlayRankedRequest{}, fail);
  EXPECT_EQ(failed, 5);
  ASSERT_EQ(around.popups.size(), 1u);
  EXPECT_EQ(around.popups[0]->Title, "No Internet Connection!");
  // One that is dropped unseen counts as closed.
  around.popups.clear();
  EXPECT_EQ(closed, 1);
  // Asks with `true`, which may open an alert again now that the last one counts as closed.
  EXPECT_FALSE(Connection().IsNetworkReachable(true));
  EXPECT_EQ(around.popups.size(), 1u);
}

TEST_F(ConnectionTest, SaysThatTheServerIsGoneAfterTheFifthAttempt) {
  SignIn();
  // The settings keep the address of the server that is gone, so attempts fail at the socket,
  // before any session request. That is why they are counted in the log.
  server.reset();
  Connection();
  const auto attempts = [this] {
    return Logged("Socket error: unable to connect to the remote server");
  };
  // The alert is there from the second attempt on.
  for (int i = 1; i <= 5; ++i) {
    ASSERT_TRUE(PlayUntil([&] { return attempts() == i; }));
    EXPECT_TRUE(around.popups.empty()) << i;
    Skip(1);
  }
  ASSERT_TRUE(PlayUntil([&] { return attempts() == 6; }));
  ASSERT_EQ(around.popups.size(), 1u);
  EXPECT_THAT(around.popups[0]->Data.ButtonTexts, ElementsAre("Retry"));
}

TEST_F(ConnectionTest, EverybodyHearsTheSameOfTheLine) {
  // Sets the different ways of asking about the line side by side, so that they can't contradict
  // each other. IsConnecting and Settled follow from the state, while `canAsk` is true for Coming
  // and Ready and false for Offline and Unreachable.
  const auto expect = [this](LineState state, eAlertType alert, bool canAsk) {
    EXPECT_EQ(Connection().State(), state);
    EXPECT_EQ(Connection().currentAlert(), alert);
    EXPECT_EQ(Connection().IsConnecting(), state == LineState::Coming);
    EXPECT_EQ(Connection().Settled().Over(), state != LineState::Coming);
    EXPECT_EQ(Connection().IsNetworkAndServerReachable(false), canAsk);
  };
  using enum LineState;
  expect(Offline, eAlertType::None, false);  // the login screen
  SignIn();
  expect(Coming, eAlertType::None, true);
  ASSERT_TRUE(PlayUntilConnected());
  expect(Ready, eAlertType::None, true);

  server->refusal = "Closed for cleaning.";
  server->CutSockets();
  ASSERT_TRUE(PlayUntil([this] { return around.popups.size() == 1; }));
  expect(Unreachable, eAlertType::RemoteServerNotReachable, false);
  EXPECT_EQ(around.popups[0]->Data.BodyText, "Closed for cleaning.");
  device.assumedReachability = Reachability::None;
  // No frame is played after the change, so the answer has to follow the device at the moment of
  // asking, and a missing network goes before the server's refusal.
  expect(Offline, eAlertType::InternetNotReachable, false);
  device.assumedReachability = Reachability::LocalNetwork;

  // Whoever wants to try needn't wait for the next attempt.
  Skip(30);
  server->refusal.clear();
  Connection().Retry();
  expect(Coming, eAlertType::None, true);
  const Seconds before = world.Time().realNow;
  ASSERT_TRUE(PlayUntilConnected());
  EXPECT_LT(world.Time().realNow - before, 0.5);
}

TEST_F(ConnectionTest, WithoutAServerToTrustThePlayerIsTold) {
  const std::string url = std::exchange(Settings::Current().DevServerUrl, "ws://game.example");
  SignIn();
  Connection();
  ASSERT_TRUE(PlayUntil([this] { return around.popups.size() == 1; }));
  EXPECT_EQ(Connection().currentAlert(), eAlertType::RemoteServerNotReachable);
  // Restored before Retry, so that the new attempt finds the real server; the settings are shared
  // beyond this test.
  Settings::Current().DevServerUrl = url;
  Connection().Retry();
  ASSERT_TRUE(PlayUntilConnected());
}

TEST_F(ConnectionTest, APlayerWhoseAccountIsGoneCanLogIn) {
  // Acts as the ordinary local identity until `isDeleted` is set; then Reload hands null to the
  // base class, as if there were no user. The client has to notice this when it comes back after
  // the cut.
  struct Provider : LocalIdentity {
    using LocalIdentity::LocalIdentity;
    Future<IdentityResult> Reload(User user) override {
      return LocalIdentity::Reload(isDeleted ? nullptr : user);
    }
    bool isDeleted = false;
  };
  auto* provider = new Provider(folder.path);
  // The device owns the provider from here on. It is exchanged before SignIn, so that the player
  // belongs to this provider.
  device.identity.reset(provider);
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  provider->isDeleted = true;  // on another phone
  server->CutSockets();
  ASSERT_TRUE(PlayUntil([this] { return around.scene == "ConnectionLandingScene"; }));
  EXPECT_EQ(Connection().State(), LineState::Offline);
}

TEST_F(ConnectionTest, LogsOutWithoutANetwork) {
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  bool loggedOut = false;
  // Notes whether the user is already gone when the event comes, so an event sent before the
  // sign-out would leave this false and fail the wait.
  Listen<PlayerLogOut>([&](const auto&) { loggedOut = device.identity->CurrentUser() == nullptr; });
  device.assumedReachability = Reachability::None;
  Connection().LogOutAndExitToConnectionLanding();
  ASSERT_TRUE(PlayUntil([&] { return loggedOut; }));
  EXPECT_EQ(around.scene, "ConnectionLandingScene");
  Play(0.1);
  Skip(5);
  EXPECT_FALSE(Connection().IsConnecting());
  EXPECT_TRUE(Received("SessionEndRequest").empty());
}

TEST_F(ConnectionTest, QuitsWhileConnecting) {
  SignIn();
  Connection();
  // Quits before a frame has been played. The time that follows would be enough for another
  // attempt, but the log must show just the first websocket.
  world.Quit();
  Play(0.1);
  Skip(3);
  EXPECT_TRUE(Received("SessionStartRequest").empty());
  EXPECT_EQ(Logged("Constructing websocket"), 1);
}

TEST_F(ConnectionTest, TriesUntilTheCommandIsSent) {
  device.assumedReachability = Reachability::None;
  SignIn();
  // Attempts made without a network may open only one pop-up between them, and once the network is
  // back the server must receive the request exactly once.
  const TaskHandle sending =
      view.Run(Connection().SendCommandUntilSuccess(MatchPlayRankedRequest{}, 500));
  Skip(2);
  EXPECT_EQ(around.popups.size(), 1u);
  device.assumedReachability = Reachability::LocalNetwork;
  ASSERT_TRUE(PlayUntil([&] { return !sending.Running(); }));
  ASSERT_TRUE(PlayUntil([&] { return !Received("MatchPlayRankedRequest").empty(); }));
  EXPECT_EQ(Received("MatchPlayRankedRequest").size(), 1u);
}
}  // namespace
