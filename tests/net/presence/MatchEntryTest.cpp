#include "protocol/lobby/MatchRequests.h"
#include "tests/net/OfflineTest.h"
#include "tests/net/PlayingTest.h"

namespace {
using testing::HasSubstr;

class MatchEntryTest : public PlayingTest {
 protected:
  void GoOffline() { Online().Debug_CloseSocketAndDisable(); }
  bool ComeBack() {
    Online().Debug_Connect();
    return PlayUntil([this] { return Online().IsConnected(); });
  }
  std::string Scene() { return me->GetService<SceneLoader>()->CurrentScene(); }
};

TEST_F(MatchEntryTest, WaitsForAnOpponentUntilThePlayerGivesUp) {
  Presence().PlayGame(MatchPlayRankedRequest{});
  ASSERT_TRUE(ArriveIn("GameSceneContainer"));
  EXPECT_EQ(TextOf("Status"), "Looking for an opponent");
  ASSERT_TRUE(PlayUntil([this] { return !Received("MatchPlayRankedRequest").empty(); }));

  server->replies["CancelMatchmakingRequest"] = server::GameServer::Reply::None;
  finger.Tap("Cancel");
  finger.Tap("Cancel");
  ASSERT_TRUE(PlayUntil([this] { return !Received("CancelMatchmakingRequest").empty(); }));
  Play(0.2);
  EXPECT_EQ(Received("CancelMatchmakingRequest").size(), 1u);
  Server().Send(CancelMatchmakingResponse{.Success = false});
  Play(0.2);
  EXPECT_EQ(TextOf("Status"), "Looking for an opponent");

  // What is refused, can't be sent, or isn't answered before the connection is lost, can be tried
  // again.
  server->replies["CancelMatchmakingRequest"] = server::GameServer::Reply::Failure;
  finger.Tap("Cancel");
  ASSERT_TRUE(PlayUntil([this] { return Logged("request failure for request=Cancel") == 1; }));
  finger.Tap("Cancel");
  ASSERT_TRUE(PlayUntil([this] { return Logged("request failure for request=Cancel") == 2; }));
  server->replies["CancelMatchmakingRequest"] = server::GameServer::Reply::None;
  finger.Tap("Cancel");
  GoOffline();
  Presence().RequestToQuitMatchmaking();
  server->replies.clear();
  ASSERT_TRUE(ComeBack());
  ASSERT_TRUE(ArriveIn("MainMenuMapScene"));
  Presence().PlayGame(MatchPlayRankedRequest{});
  ASSERT_TRUE(ArriveIn("GameSceneContainer"));
  ASSERT_TRUE(PlayUntil([this] { return Received("MatchPlayRankedRequest").size() == 2; }));
  finger.Tap("Cancel");
  ASSERT_TRUE(ArriveIn("MainMenuMapScene"));
}

TEST_F(MatchEntryTest, WhoAsksForAMatchOfflineGetsItLaterUnlessHeLeaves) {
  GoOffline();
  Presence().PlayGame(MatchPlayTeamBuilderRequest{});
  Play(0.6);
  ASSERT_TRUE(ComeBack());
  ASSERT_TRUE(PlayUntil([this] { return !Received("MatchPlayTeamBuilderRequest").empty(); }));
  ASSERT_TRUE(ArriveIn("GameSceneContainer"));
  Play(0.6);
  EXPECT_EQ(Received("MatchPlayTeamBuilderRequest").size(), 1u);
  EXPECT_EQ(Scene(), "GameSceneContainer");

  const std::function<void()> waysOut[] = {
      [this] { Presence().RequestToQuitMatchmaking(); },
      [this] { Presence().ExitToMainMenu({}); },
      [this] {
        const TaskHandle logOut = Online().LogOutAndExitToConnectionLanding();
        EXPECT_TRUE(PlayUntil([&] { return !logOut.Running(); }));
        SignIn();
        Online().ToggleAutoConnect(true);
      },
  };
  for (const auto& leave : waysOut) {
    GoOffline();
    Presence().PlayGame(MatchPlayRankedRequest{});
    Play(0.2);
    leave();
    ASSERT_TRUE(ComeBack());
    ASSERT_TRUE(ArriveIn("MainMenuMapScene"));
    Play(0.6);
    EXPECT_TRUE(Received("MatchPlayRankedRequest").empty());
    EXPECT_EQ(Scene(), "MainMenuMapScene");
  }
}

TEST_F(MatchEntryTest, ComesBackToTheMatchUntilThePlayerLeavesIt) {
  Presence().PlayGame(MatchPlayPracticeRequest{.GameMode = GameMode::TeamBuilder});
  ASSERT_TRUE(PlayUntil([this] { return Presence().ActiveGameType == GameType::Practice; }));
  EXPECT_EQ(Presence().ActiveGameMode, GameMode::TeamBuilder);
  const std::string match = Presence().CurrentMatch;

  // Also when it takes the server a while to let him in.
  server->refusal = "Full";
  server->CutSockets();
  ASSERT_TRUE(PlayUntil([this] { return Logged("error = Full") > 0; }));
  server->refusal.clear();
  ASSERT_TRUE(PlayUntil([this] { return !Received("MatchRejoinRequest").empty(); }));
  EXPECT_THAT(Received("MatchRejoinRequest")[0].text,
              HasSubstr(fmt::format(R"("LastSyncId":{},"MatchId":"{})", Online().LastSyncId, match)));
  Play(0.5);
  EXPECT_EQ(Logged("matchBegin_Practice"), 1);

  StartGame();
  ASSERT_TRUE(ArriveIn("GameSceneContainer"));
  ASSERT_TRUE(PlayUntil([&] { return Presence().CurrentMatch == match; }));
  EXPECT_EQ(Received("MatchRejoinRequest").size(), 2u);

  GoOffline();
  Presence().ExitToMainMenu({.inSendMatchQuitCommand = true});
  ASSERT_TRUE(ComeBack());
  ASSERT_TRUE(ArriveIn("MainMenuMapScene"));
  Play(0.5);
  EXPECT_EQ(Received("MatchRejoinRequest").size(), 2u);
  EXPECT_EQ(Scene(), "MainMenuMapScene");
  EXPECT_FALSE(Server().InMatch());
}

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
    EXPECT_EQ(presence.PreMatchInfoCache.Spectating, request.As<MatchJoinRequest>() != nullptr);
  }
}
}  // namespace
