/*
 * Plays the way into a match and out of it with a whole phone against a test server: searching,
 * cancelling, losing the connection, coming back and leaving. The tests call PresenceManager or
 * tap on the screen, then let the game play until the server has received a request or the phone
 * has arrived in a scene. What the server answers is set through replies, refusal and
 * losesAnswers, and what it received is counted to show that nothing was sent twice or too late.
 * The last test needs no server and asks PresenceManager directly what the waiting screen should
 * say.
 */
#include "core/scenes/SceneLoader.h"
#include "net/playback/CommandScheduler.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/match/Turns.h"
#include "protocol/session/SequencedCommand.h"
#include "server/match/Hall.h"
#include "tests/harness/Game.h"
#include "tests/net/OfflineTest.h"

namespace {
using testing::HasSubstr;

class MatchEntryTest : public testing::Test {
 protected:
  void GoOffline() {
    // Sending without a connection logs this error, which is expected here.
    game.AllowError("failed to send");
    Online().Debug_CloseSocketAndDisable();
  }
  bool ComeBack() {
    Online().Debug_Connect();
    return game.PlayUntil([this] { return Online().IsConnected(); });
  }
  std::string Scene() { return phone.Service<SceneLoader>().CurrentScene(); }
  PresenceManager& Presence() { return phone.Service<PresenceManager>(); }
  NetworkedConnection& Online() { return phone.Service<NetworkedConnection>(); }

  // The phone comes from game, so game has to be declared first.
  harness::Game game;
  harness::Phone& phone = game.Begin();
};

TEST_F(MatchEntryTest, AsksOnceHoweverOftenThePlayerTapsWhileTheSceneLoads) {
  Presence().PlayGame(MatchPlayRankedRequest{});
  Presence().PlayGame(MatchPlayRankedRequest{});
  phone.ArriveIn("GameSceneContainer");
  ASSERT_TRUE(game.PlayUntil([this] { return !game.Received("MatchPlayRankedRequest").empty(); }));
  // The second tap comes before the scene has loaded, and the two together make a single request.
  EXPECT_EQ(game.Received("MatchPlayRankedRequest").size(), 1u);
}

// To quit it would cost a rating that he never played for.
TEST_F(MatchEntryTest, LeadsToTheMatchThatBeganWhileTheWishToCancelWasLost) {
  Presence().PlayGame(MatchPlayRankedRequest{});
  phone.ArriveIn("GameSceneContainer");
  ASSERT_TRUE(game.PlayUntil([this] { return !game.Received("MatchPlayRankedRequest").empty(); }));
  // From here the phone hears neither that its match has begun nor what became of its wish to
  // cancel.
  game.Server().losesAnswers = true;
  game.Server().replies["CancelMatchmakingRequest"] = server::GameServer::Reply::None;
  phone.Tap("Cancel");
  game.Play(8);
  game.Server().losesAnswers = false;
  phone.See("EndTurn", 30);
  // The player ends up in the match, where he can end his turn, and nothing was sent that would
  // quit it for him.
  EXPECT_TRUE(game.Received("MatchQuitCommand").empty());
}

TEST_F(MatchEntryTest, EndsASilentSearchWhateverStillWaitsToBeShown) {
  // With an hour of patience the hall brings no opponent while the test runs. The test about
  // giving up relies on this too.
  phone.OnServer().GetHall().patience = TimeSpan::FromHours(1);
  Presence().PlayGame(MatchPlayRankedRequest{});
  phone.ArriveIn("GameSceneContainer");
  game.Server().replies["CancelMatchmakingRequest"] = server::GameServer::Reply::None;
  // These rounds would keep the queue busy for two minutes. The way back to the menu must not wait
  // behind them.
  for (int round : {1, 2}) {
    phone.Service<CommandScheduler>().EnqueueCommand(
        {SequencedCommand{{}, CommandSequenceData{0, 60000}, SetRoundNumCommand{.value = round}},
         "", ""});
  }
  phone.Tap("Cancel");
  // The unanswered wish to cancel is given up between 9 and 12 seconds after the tap: at 9 the
  // player still waits, at 12 he is in the menu.
  game.Play(9);
  EXPECT_EQ(Scene(), "GameSceneContainer");
  game.Play(3);
  EXPECT_EQ(Scene(), "MainMenuMapScene");
}

TEST_F(MatchEntryTest, WaitsForAnOpponentUntilThePlayerGivesUp) {
  phone.OnServer().GetHall().patience = TimeSpan::FromHours(1);
  Presence().PlayGame(MatchPlayRankedRequest{});
  phone.ArriveIn("GameSceneContainer");
  EXPECT_EQ(phone.TextOf("Status"), "Looking for an opponent");
  ASSERT_TRUE(game.PlayUntil([this] { return !game.Received("MatchPlayRankedRequest").empty(); }));

  game.Server().replies["CancelMatchmakingRequest"] = server::GameServer::Reply::None;
  phone.Tap("Cancel");
  // Taps the same place again while the first request is still unanswered, which must not send a
  // second one.
  phone.Press(phone.FingerPosition());
  phone.Release();
  ASSERT_TRUE(
      game.PlayUntil([this] { return !game.Received("CancelMatchmakingRequest").empty(); }));
  game.Play(0.2);
  EXPECT_EQ(game.Received("CancelMatchmakingRequest").size(), 1u);
  // A refused cancel puts the search text back, since a match may still come.
  phone.OnServer().Send(CancelMatchmakingResponse{.Success = false});
  game.Play(0.2);
  EXPECT_EQ(phone.TextOf("Status"), "Looking for an opponent");
  // It is too late to cancel, but no match comes.
  phone.ArriveIn("MainMenuMapScene");

  // What fails, can't be sent, or isn't answered before the connection is lost, can be tried again.
  Presence().PlayGame(MatchPlayRankedRequest{});
  phone.ArriveIn("GameSceneContainer");
  game.AllowError("request failure for request=Cancel");
  game.Server().replies["CancelMatchmakingRequest"] = server::GameServer::Reply::Failure;
  // A failure ends the request, so the next tap sends a new one. The second failure in the log
  // proves that it did.
  phone.Tap("Cancel");
  ASSERT_TRUE(
      game.PlayUntil([this] { return game.Logged("request failure for request=Cancel") == 1; }));
  phone.Tap("Cancel");
  ASSERT_TRUE(
      game.PlayUntil([this] { return game.Logged("request failure for request=Cancel") == 2; }));
  game.Server().replies["CancelMatchmakingRequest"] = server::GameServer::Reply::None;
  // This request is still open when the connection goes, and the one after it is made with no
  // connection at all. Neither may block a later try.
  phone.Tap("Cancel");
  GoOffline();
  Presence().RequestToQuitMatchmaking();
  game.Server().replies.clear();
  ASSERT_TRUE(ComeBack());
  phone.ArriveIn("MainMenuMapScene");
  Presence().PlayGame(MatchPlayRankedRequest{});
  phone.ArriveIn("GameSceneContainer");
  ASSERT_TRUE(
      game.PlayUntil([this] { return game.Received("MatchPlayRankedRequest").size() == 3; }));
  phone.Tap("Cancel");
  phone.ArriveIn("MainMenuMapScene");
}

TEST_F(MatchEntryTest, WhoeverAsksWhileTheSessionComesGetsHisMatchUnlessHeLeaves) {
  GoOffline();
  // With the connection switched off no session is on its way, so PlayGame refuses and starts no
  // transition. After a mere cut, as in lose, the phone connects again by itself and the wish is
  // kept.
  EXPECT_FALSE(Presence().PlayGame(MatchPlayRankedRequest{}));
  EXPECT_FALSE(Presence().IsTransitioning());
  ASSERT_TRUE(ComeBack());

  game.AllowError("failed to send");
  // Cuts the sockets but leaves the automatic connection on, unlike GoOffline.
  const auto lose = [this] {
    game.Server().CutSockets();
    ASSERT_TRUE(game.PlayUntil([this] { return !Online().IsConnected(); }));
  };
  // Each way out has to drop the wish that waits for the session. Otherwise the request would go
  // out after the reconnect and pull the player from the menu into a match.
  const std::function<void()> waysOut[] = {
      [this] { Presence().RequestToQuitMatchmaking(); },
      [this] { Presence().ExitToMainMenu({}); },
      [this] {
        // Logging out also ends the identity and the automatic connection, so both are set up
        // again for the phone to reach the menu.
        Online().LogOutAndExitToConnectionLanding();
        Await(phone.GetDevice().identity->SignInAnonymously());
        Online().ToggleAutoConnect(true);
      },
  };
  for (const auto& leave : waysOut) {
    lose();
    EXPECT_TRUE(Presence().PlayGame(MatchPlayRankedRequest{}));
    game.Play(0.2);
    leave();
    phone.ArriveIn("MainMenuMapScene");
    game.Play(0.6);
    EXPECT_TRUE(game.Received("MatchPlayRankedRequest").empty());
    EXPECT_EQ(Scene(), "MainMenuMapScene");
  }

  lose();
  EXPECT_TRUE(Presence().PlayGame(MatchPlayTeamBuilderRequest{}));
  phone.ArriveIn("GameSceneContainer");
  ASSERT_TRUE(
      game.PlayUntil([this] { return !game.Received("MatchPlayTeamBuilderRequest").empty(); }));
  // Gives a second request time to show up before the count below.
  game.Play(0.6);
  EXPECT_EQ(game.Received("MatchPlayTeamBuilderRequest").size(), 1u);
  EXPECT_EQ(Scene(), "GameSceneContainer");
}

TEST_F(MatchEntryTest, ComesBackToTheMatchUntilThePlayerLeavesIt) {
  Presence().PlayGame(MatchPlayPracticeRequest{.GameMode = GameMode::TeamBuilder});
  ASSERT_TRUE(game.PlayUntil([this] { return Presence().ActiveGameType == GameType::Practice; }));
  EXPECT_EQ(Presence().ActiveGameMode, GameMode::TeamBuilder);
  const std::string match = Presence().CurrentMatch;

  // Even when it takes the server a while to let him in.
  game.Play(0.5);
  // Read right before the cut, since the rejoin must name the last message that the phone has
  // seen.
  const int last = Online().LastSyncId;
  EXPECT_GT(last, 0);
  game.AllowError("error = Full");
  // Set before the cut, so that the first attempt to reconnect is already turned away. The match
  // must not be forgotten over that.
  game.Server().refusal = "Full";
  game.Server().CutSockets();
  ASSERT_TRUE(game.PlayUntil([this] { return game.Logged("error = Full") > 0; }));
  game.Server().refusal.clear();
  ASSERT_TRUE(game.PlayUntil([this] { return !game.Received("MatchRejoinRequest").empty(); }));
  EXPECT_THAT(game.Received("MatchRejoinRequest")[0],
              HasSubstr(fmt::format(R"("LastSyncId":{},"MatchId":"{}")", last, match)));
  game.Play(0.5);
  // Coming back isn't a new beginning, so the event stays at one, here and after the restart
  // below.
  EXPECT_EQ(game.Logged("matchBegin_Practice"), 1);

  // The phone starts anew, so what it knew of the match in memory is gone, and yet it returns to
  // the same one.
  phone.Start();
  phone.ArriveIn("GameSceneContainer");
  ASSERT_TRUE(game.PlayUntil([&] { return Presence().CurrentMatch == match; }));
  EXPECT_EQ(game.Received("MatchRejoinRequest").size(), 2u);
  game.Play(0.5);
  EXPECT_EQ(game.Logged("matchBegin_Practice"), 1);

  GoOffline();
  // The wish to quit is made offline and has to reach the server after the reconnect. By then the
  // phone must have let go of the match, so the rejoins stay at 2.
  Presence().ExitToMainMenu({.inSendMatchQuitCommand = true});
  ASSERT_TRUE(ComeBack());
  phone.ArriveIn("MainMenuMapScene");
  game.Play(0.5);
  EXPECT_EQ(game.Received("MatchRejoinRequest").size(), 2u);
  EXPECT_EQ(Scene(), "MainMenuMapScene");
  EXPECT_FALSE(phone.OnServer().InMatch());
}

// Uses the fixture without a server, since the texts follow from the request alone.
TEST_F(OfflineTest, TheWaitingScreenSaysWhatThePlayerWaitsFor) {
  const struct {
    AnyCommand request;
    GameMode mode;
    const char* status;
    bool canCancel;
  } cases[] = {
      {CentralCircuitPlayRequest{}, GameMode::None, "game.loading", false},
      {MatchPlayJourneyRequest{}, GameMode::None, "game.loading", false},
      {MatchPlayDailyChallengeRequest{}, GameMode::Scenario, "game.mode.dailyChallenge", false},
      {MatchPlayPracticeRequest{}, GameMode::Constructed, "game.mode.practice", false},
      {MatchPlayTeamBuilderRequest{}, GameMode::TeamBuilder, "game.mode.teamBuilder", true},
      {MatchPlayPvpChallengeRequest{}, GameMode::Scenario, "game.matchmaking.searching", true},
      {MatchJoinRequest{}, GameMode::None, "", true},
  };
  auto& presence = Service<PresenceManager>();
  for (const auto& [request, mode, status, canCancel] : cases) {
    const PreMatchInfo info = presence.GetPreMatchInfoForCommand(request);
    EXPECT_EQ(info.GameMode, mode) << request.Name();
    EXPECT_EQ(info.StatusKey, status) << request.Name();
    EXPECT_EQ(info.CanCancelFromWaiting, canCancel) << request.Name();
    // GetPreMatchInfoForCommand also fills PreMatchInfoCache, so this reads what the call above
    // left there. Of these requests only MatchJoinRequest makes the player a spectator.
    EXPECT_EQ(presence.PreMatchInfoCache.Spectating, request.As<MatchJoinRequest>() != nullptr);
  }
}
}  // namespace
