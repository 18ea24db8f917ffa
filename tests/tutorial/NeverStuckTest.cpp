// Whatever happens to a newcomer on his way, he gets to the end of it.

#include <gtest/gtest.h>

#include <set>

#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/player/PlayerInfoService.h"
#include "data/player/TutorialService.h"
#include "engine/Random.h"
#include "engine/scene/World.h"
#include "net/NetworkedConnection.h"
#include "net/presence/PresenceManager.h"
#include "protocol/collection/DeckCommands.h"
#include "server/Balances.h"
#include "server/Profile.h"
#include "server/tutorial/FirstMatch.h"
#include "tests/harness/Board.h"
#include "tests/harness/Pupil.h"
#include "tests/harness/Sight.h"
#include "tutorial/CharacterDialogScreen.h"
#include "tutorial/dashboard/TutorialNameEntry.h"
#include "tutorial/routines/PayloadBase.h"

namespace {

class NeverStuck : public testing::Test {
 protected:
  /// What he is told and shown; empty between two steps.
  std::string Step() {
    const auto* payload = phone.GetWorld().Find<PayloadBase>();
    if (!payload || !phone.HasArrived()) return {};
    const harness::Sight sight(phone.GetWorld());
    std::vector<std::string> signs = sight.Texts(payload->GetObject().FindByName("Speech"));
    for (const char* screen : {"CharacterDialogScreen", "ScreenRewardsCollected*", "NameEntry",
                               "ScreenDiscoveryRoad", "WinScreen > Results", "CardDetails*",
                               "CardLevelUpConfirmation", "DeckSwapCardScreen", "DeckBuilder*"}) {
      if (!sight.Find(screen).empty()) signs.push_back(screen);
    }
    if (payload->GetObject().Find<HighlighterRectangle>()) signs.push_back("a frame");
    if (signs.empty()) return {};
    return fmt::format(
        "beat {}, {}: {}", Progress().Beat,
        phone.Service<AppState>().GetStateVariable(StateKeys::kTutorialDashboardRoutines, ""),
        fmt::join(signs, " "));
  }

  /// It happens once at every step, when he first gets there.
  void LearnInSpiteOf(const std::function<void()>& mishap) {
    std::set<std::string> met;
    while (!pupil.IsTaught()) {
      pupil.FollowUntil("a new step", [&] {
        return pupil.IsTaught() || (!Step().empty() && !met.contains(Step()));
      });
      if (pupil.IsTaught()) break;
      met.insert(Step());
      mishap();
    }
    EXPECT_GE(met.size(), 40u);
    ExpectTaught();
  }

  void ExpectTaught() {
    server::Player& player = phone.OnServer();
    EXPECT_EQ(Progress().Results->WinnerResult.Tavos, 23);
    // 200 at the start, 46 for the match and 100 from the road, less 50 for the level: each once.
    EXPECT_EQ(server::Balance(player, Currency::Tavo), 296);
    const std::vector<int32_t> deck = player.Get<GetPlayerDecksResponse>().SelectedDeck.CardIds;
    EXPECT_EQ(deck.size(), 12u);
    EXPECT_EQ(std::ranges::count(deck, 179), 1);
    EXPECT_FALSE(server::Profile(player).Anonymous);
    EXPECT_EQ(phone.GetWorld().Time().scale, 1);
    phone.Tap("Play");
    EXPECT_TRUE(harness::Board(game, phone).AwaitTurn());
  }

  server::tutorial::TutorialProgress Progress() {
    return phone.OnServer().Get<server::tutorial::TutorialProgress>();
  }

  harness::Game game{{.newcomers = true}};
  harness::Phone& phone = game.Begin();
  harness::Pupil pupil{game, phone};
};

TEST_F(NeverStuck, TheGameAndItsServerAreStartedAgainAtEveryStep) {
  LearnInSpiteOf([&] {
    phone.Quit();
    game.StartServer();
    game.Begin();
  });
}

TEST_F(NeverStuck, TheSocketIsCutAtEveryStep) {
  Random chance(3);
  // What the client says when it is cut off in the middle of something.
  game.AllowError("Failed to send");
  game.AllowError("Database Init failed to send");
  game.AllowError("closed the socket before the session was ready");
  LearnInSpiteOf([&] {
    game.Server().CutSockets();
    // Some go on at once, and what they do then is lost or comes late.
    if (chance.Int(0, 2) == 0) game.Play(4);
  });
}

TEST_F(NeverStuck, TheServerHearsHimAtEveryStepAndHeNotTheServer) {
  game.AllowError("");  // whatever fails on the way is logged
  LearnInSpiteOf([&] {
    game.Server().losesAnswers = true;
    pupil.Follow();
    game.Play(1);
    game.Server().CutSockets();
    game.Server().losesAnswers = false;
    game.Play(4);
  });
}

TEST_F(NeverStuck, ANameIsNotAskedForAgainWhenOnlyTheAnswerWasLost) {
  pupil.FollowUntil("his name", [&] { return phone.GetWorld().Find<TutorialNameEntry>(); });
  phone.Tap("NameEntry > Name");
  phone.Type("Momo");
  game.Server().losesAnswers = true;
  phone.Tap("LetsRock");
  game.Play(1);
  game.Server().CutSockets();
  game.Server().losesAnswers = false;
  // The server names nobody twice.
  game.Server().replies["PlayerConvertAnonymousRequest"] = server::GameServer::Reply::Error;
  phone.DontSee("PopUp");
  pupil.FollowUntil("the end", [&] { return pupil.IsTaught(); });
  EXPECT_EQ(game.Received("PlayerConvertAnonymousRequest").size(), 1u);
}

TEST_F(NeverStuck, RandomTapsAndDragsBreakNoLesson) {
  Random chance(7);
  const auto anywhere = [&] {
    return Vec2{chance.Float(0, game.options.size.x - 1), chance.Float(0, game.options.size.y - 1)};
  };
  pupil.FollowUntil("the end", [&] {
    // Once the last lesson is over the menu is his, and so is the pause menu's way to sign in.
    for (int i = 0; i < 4 && phone.GetWorld().Find<PayloadBase>(); ++i) {
      if (phone.Sees("MenuScreen")) phone.Tap("Resume");
      const bool fromHand = chance.Int(0, 3) == 0;
      phone.Press(fromHand ? phone.Locate("150,1760") : anywhere());
      if (fromHand || chance.Int(0, 3) == 0) phone.MoveTo(anywhere(), chance.Float(0.05f, 0.3f));
      phone.Release();
      game.Play(chance.Float(0, 0.3f));
    }
    return pupil.IsTaught();
  });
  EXPECT_EQ(Progress().Results->WinnerResult.Tavos, 23);
  EXPECT_EQ(game.Received("CompleteTutorialRequestV4").size(), 2u);
}

TEST_F(NeverStuck, WhoeverSkipsItCanPlayAndIsNotTaughtAgain) {
  phone.See("CharacterDialogScreen > Box");
  phone.Service<TutorialService>().DEV_CompleteTutorial();
  game.Play(1);
  phone.Service<PresenceManager>().ExitToMainMenu({.inSendMatchQuitCommand = true});
  phone.ArriveIn("MainMenuMapScene");
  game.Begin();
  EXPECT_TRUE(pupil.IsTaught());
  phone.Tap("Play");
  EXPECT_TRUE(harness::Board(game, phone).AwaitTurn());
}

}  // namespace
