/*
 * Pairs what can be pending in the match's scene with the ways of leaving it, and checks that
 * nothing of it survives on the phone or on the server. A Held puts the player into the scene with
 * a match or a challenge open; a Way then takes him out or into another match. After each pair the
 * command queue must run empty and the invitation be gone at both ends, and the other player must
 * have been told where it concerns him.
 */
#include <boost/json/value.hpp>

#include "net/playback/CommandScheduler.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/match/Turns.h"
#include "server/Matches.h"
#include "server/People.h"
#include "server/match/Hall.h"
#include "tests/harness/Game.h"

namespace {
using State = InvitationState;

/// Every way out of the match's scene, with everything that may be held there.
class WaysOutTest : public testing::Test {
 protected:
  struct Held {
    const char* what;
    std::function<void()> hold;
    /// The other player's news of it. None: it concerns nobody else.
    State lastWord = State::None;
    bool isMatch = false;
  };
  struct Way {
    const char* out;
    std::function<void()> go;
    const char* leadsTo = "MainMenuMapScene";
    bool onlyFromWaiting = false;
    bool onlyFromMatch = false;
  };

  PresenceManager& Presence() { return phone.Service<PresenceManager>(); }

  bool IsQueueEmpty() { return phone.Service<CommandScheduler>().IsEmpty(); }
  void ReceiveChallenge() {
    MatchInvitationUserMessage message;
    message.State = State::Created;
    message.SenderPlayerId = 101;
    message.TargetPlayerId = 1;
    // A new id each time, since this runs once for every way out and a challenge that was refused
    // before would be refused again.
    message.Uuid = fmt::format("from a friend, {}", ++challenges);
    message.InviterInfo = server::FindOther(phone.OnServer(), 101).value();
    phone.OnServer().Send(message);
    game.WaitFor("the challenge", [this] { return Presence().HasMatchInvitation(); });
  }
  void WaitInMatchScene() {
    phone.ArriveIn("GameSceneContainer");
    game.Play(0.5);
  }
  bool WasSaid(State state) {
    // Only the last message is looked at, so an earlier one with the right state doesn't count;
    // with no message at all the answer is no.
    const auto messages = game.Received("MatchInvitationUserMessage");
    return !messages.empty() &&
           messages.back().find(fmt::format(R"("State":{})", int(state))) != std::string::npos;
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  int challenges = 0;
};

TEST_F(WaysOutTest, WhoeverGoesLeavesNothingBehind) {
  game.AllowError("unexpected server error");
  game.AllowError("Could not establish");
  // A friend who has no time to look.
  phone.OnServer().others.nextMove = DateTime::Max();
  const Held held[] = {
      {"what a match still has to show",
       [this] {
         EXPECT_EQ(server::BeginMatchFrom(phone.OnServer(), "hand Spike"), "");
         WaitInMatchScene();
         // The queue must be empty before the two commands are sent. When it no longer is, it is
         // they that are waiting in it.
         game.WaitFor("the player's turn", [this] { return IsQueueEmpty(); });
         phone.OnServer().Play(SetRoundNumCommand{.value = 98}, 3'600'000);
         phone.OnServer().Play(SetRoundNumCommand{.value = 99});
         game.WaitFor("the commands", [this] { return !IsQueueEmpty(); });
       },
       State::None, true},
      {"a challenge that he has sent",
       [this] {
         Presence().SendMatchInvitation({.PlayerId = 101}, {.GameMode = GameMode::Constructed});
         WaitInMatchScene();
       },
       State::Canceled},
      {"a challenge that he has accepted",
       [this] {
         ReceiveChallenge();
         // The server leaves the acceptance without a reply, so he stays in the scene waiting. The
         // replies are back to normal before the way out is taken.
         game.Server().replies["MatchInvitationUserMessage"] = server::GameServer::Reply::None;
         Presence().AcceptMatchInvitation(*Presence().MatchInvitation());
         WaitInMatchScene();
         game.Server().replies.clear();
       },
       State::Rejected},
  };
  const Way ways[] = {
      {"he leaves", [this] { Presence().ExitToMainMenu({}); }},
      {"he quits", [this] { Presence().ExitToMainMenu({.inSendMatchQuitCommand = true}); }},
      {"he gives up waiting", [this] { Presence().RequestToQuitMatchmaking(); }, "MainMenuMapScene",
       true},
      {"the server sends him away",
       [this] {
         phone.OnServer().GetHall().Leave(phone.OnServer());
         phone.OnServer().ChangeScene("MainMenuMapScene", ChangeSceneReason::FailedToCreateMatch);
       }},
      {"the server has forgotten where he was",
       [this] {
         phone.OnServer().GetHall().Leave(phone.OnServer());
         game.Server().CutSockets();
       },
       "MainMenuMapScene", false, true},
      {"he plays another match",
       [this] { Presence().PlayGame(MatchPlayPracticeRequest{.GameMode = GameMode::Constructed}); },
       "GameSceneContainer"},
      {"the server begins another match",
       [this] {
         phone.OnServer().GetHall().Leave(phone.OnServer());
         phone.OnServer().ChangeScene("GameSceneContainer",
                                      ChangeSceneReason::RejoinMatchReloadForSyncBatch);
       },
       "GameSceneContainer"},
  };
  for (const Held& each : held) {
    for (const Way& way : ways) {
      // A match skips the way that needs waiting, and a challenge skips the one that needs a
      // match. Six of the seven ways are left for each, which makes 18 runs.
      if (each.isMatch ? way.onlyFromWaiting : way.onlyFromMatch) continue;
      SCOPED_TRACE(fmt::format("{}; {}", each.what, way.out));
      each.hold();
      way.go();
      phone.ArriveIn(way.leadsTo);
      game.Play(0.5);
      EXPECT_TRUE(game.PlayUntil([this] { return IsQueueEmpty(); }));
      EXPECT_FALSE(Presence().HasMatchInvitation());
      // A challenge that he sent ends as canceled, one that he had accepted as rejected; a match
      // leaves no word to check.
      if (each.lastWord != State::None) EXPECT_TRUE(WasSaid(each.lastWord));
      EXPECT_FALSE(phone.OnServer().GetHall().InvitationOf(phone.OnServer()));
      // Compared as a std::string, because two plain character pointers would be compared by
      // address and not by their text.
      if (way.leadsTo == std::string("GameSceneContainer")) {
        // The next round starts from the menu, so a way that led into another match needs this
        // second exit.
        Presence().ExitToMainMenu({.inSendMatchQuitCommand = true});
        phone.ArriveIn("MainMenuMapScene");
      }
    }
  }
}
}  // namespace
