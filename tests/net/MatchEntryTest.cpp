/*
 * Takes a player through the wait for an opponent: the request leads into the game scene, a
 * refused cancellation leaves him waiting there, and an accepted one brings him back to the menu.
 */
#include "net/commands/MatchRequests.h"
#include "tests/net/PlayingTest.h"

namespace {
using testing::ElementsAre;

class MatchEntryTest : public PlayingTest {
 protected:
  void LoseConnection() {
    server->silent = true;
    server->CutSockets();
    ASSERT_TRUE(PlayUntil([this] { return !Online().IsConnected(); }));
  }
  void FindConnection() { server->silent = false; }
};

TEST_F(MatchEntryTest, WaitsForAnOpponentUntilThePlayerGivesUp) {
  Presence().PlayGame(MatchPlayRankedRequest{});
  ASSERT_TRUE(ArriveIn("GameSceneContainer"));
  Play(0.3);
  EXPECT_EQ(TextOf("Status"), "Looking for an opponent");
  EXPECT_EQ(Received("MatchPlayRankedRequest").size(), 1u);

  // Without a reply the first cancellation stays open, so the second tap must not send another.
  // The test then sends the refusal itself.
  server->replies["CancelMatchmakingRequest"] = server::GameServer::Reply::None;
  finger.Tap("Cancel");
  finger.Tap("Cancel");
  ASSERT_TRUE(PlayUntil([this] { return !Received("CancelMatchmakingRequest").empty(); }));
  Play(0.2);
  EXPECT_EQ(Received("CancelMatchmakingRequest").size(), 1u);
  Server().Send(CancelMatchmakingResponse{.Success = false});
  Play(0.2);
  EXPECT_EQ(TextOf("Status"), "Looking for an opponent");

  server->replies.clear();
  finger.Tap("Cancel");
  ASSERT_TRUE(ArriveIn("MainMenuMapScene"));
  EXPECT_FALSE(Server().InMatch());
}
}  // namespace
