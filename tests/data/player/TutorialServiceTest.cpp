#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/player/TutorialService.h"
#include "protocol/session/ConnectionEvents.h"
#include "server/Profile.h"
#include "tests/net/OnlineTest.h"
#include "ui/ways/TutorialEvents.h"

namespace {
using Reply = server::GameServer::Reply;

/// A new player: he has the tutorial before him.
class TutorialServiceTest : public OnlineTest {
 protected:
  TutorialServiceTest() {
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
    Server().Set(GetPlayerTutorialStateResponseV4{.Completed = false});
    Load();
    // Listening begins after the first load, so the count starts at 0 with the state already
    // there.
    Listen<TutorialCompleted>([this](const auto&) { ++completed; });
  }
  server::Player& Server() { return *server->LatestPlayer(); }
  void Load() {
    tutorials.Request({});
    EXPECT_TRUE(PlayUntil([this] { return tutorials.IsLoaded(); }));
  }
  /// Waits for the answer.
  void Complete(TutorialSteps step) {
    // The listener writes to a local variable through a reference, so its object is destroyed
    // before this method returns. It is added before the request runs, so that the answer can't be
    // missed.
    bool answered = false;
    Component& listener = Object::Create("listener", &container).Add<Component>();
    Service<GameEventDispatcher>().AddListener<CompleteTutorialResponseV4>(
        [&](const auto&) { answered = true; }, &listener);
    view.Run(tutorials.CompleteTutorial(step));
    EXPECT_TRUE(PlayUntil([&] { return answered; }));
    listener.GetObject().Destroy();
  }

  TutorialService& tutorials = Service<TutorialService>();
  int completed = 0;
};

TEST_F(TutorialServiceTest, TheMenusLastStepEndsItAndHintsBegin) {
  auto& state = Service<AppState>();
  state.SetStateVariable(StateKeys::kTutorialsEnabled, true);
  Complete(TutorialSteps::Tutorial3);
  EXPECT_FALSE(tutorials.TutorialsCompleted());
  EXPECT_FALSE(tutorials.ShouldShowTutorial("FtueContacts"));
  EXPECT_EQ(completed, 0);

  // The server is told as soon as it can be reached.
  device.assumedReachability = Reachability::None;
  // This step ends the tutorial, but offline nothing goes out: after 1.2 seconds the one request
  // the server has is still the one for Tutorial3.
  view.Run(tutorials.CompleteTutorial(TutorialSteps::Dashboard2));
  Skip(1.2);
  EXPECT_EQ(Received("CompleteTutorialRequestV4").size(), 1u);
  device.assumedReachability = Reachability::LocalNetwork;
  ASSERT_TRUE(PlayUntil([this] { return completed == 1; }));
  EXPECT_TRUE(tutorials.TutorialsCompleted());
  // Completing the last step again raises the event again, so the count goes from 1 to 2, while
  // the statistic is logged once.
  Complete(TutorialSteps::Dashboard2);
  EXPECT_EQ(completed, 2);
  EXPECT_EQ(Logged("stat=\"tutorial_complete\""), 1);

  EXPECT_TRUE(tutorials.ShouldShowTutorial("FtueContacts"));
  // A state variable with the hint's own name marks it as seen.
  state.SetStateVariable("FtueContacts", true);
  EXPECT_FALSE(tutorials.ShouldShowTutorial("FtueContacts"));
  state.SetStateVariable(StateKeys::kTutorialsEnabled, false);
  // FtueNews was never marked, so the false comes from the switch alone.
  EXPECT_FALSE(tutorials.ShouldShowTutorial("FtueNews"));

  view.DispatchEvent(PlayerLogOut{});
  tutorials.Unload();
  EXPECT_FALSE(tutorials.IsLoaded());
  EXPECT_FALSE(tutorials.TutorialsCompleted());
  // Unloading forgets the completion. The new load gets it back from the server, which has kept
  // it.
  Load();
  EXPECT_TRUE(tutorials.TutorialsCompleted());
}

TEST_F(TutorialServiceTest, DevelopersSkipIt) {
  const std::string name = server::Profile(Server()).NameAndHash.Name;
  const Future<void> skipped = tutorials.DEV_CompleteTutorial();
  ASSERT_TRUE(PlayUntil([&] { return skipped.Ended() && completed == 1; }));
  EXPECT_TRUE(skipped.Succeeded());
  EXPECT_TRUE(PlayUntil([this] { return !server::Profile(Server()).Anonymous; }));
  EXPECT_EQ(server::Profile(Server()).NameAndHash.Name, name);

  device.assumedReachability = Reachability::None;
  // Offline, the future has to end as failed. One that stayed pending would leave its caller
  // waiting.
  const Future<void> refused = tutorials.DEV_CompleteTutorial();
  ASSERT_TRUE(PlayUntil([&] { return refused.Ended(); }));
  EXPECT_EQ(refused.Status(), Outcome::Failed);
}

TEST_F(TutorialServiceTest, AnErrorMakesNobodyABeginnerAgain) {
  for (const char* request :
       {"GetPlayerTutorialStateRequestV4", "CompleteTutorialRequestV4", "SkipTutorialRequestV4"}) {
    server->replies[request] = Reply::Error;
  }
  // Puts the service into the completed state without asking the server, so the three errors that
  // follow have something they could wrongly undo.
  view.DispatchEvent(SkipTutorialResponseV4{.Completed = true});
  Complete(TutorialSteps::Dashboard2);
  tutorials.Request({});
  tutorials.DEV_CompleteTutorial();
  EXPECT_TRUE(PlayUntil([this] { return Logged("the tutorial's state stays as it is") == 3; }));
  EXPECT_TRUE(tutorials.TutorialsCompleted());

  // Whoever waits goes on.
  tutorials.Unload();
  // With nothing to fall back on, the error still counts as loaded, or Load would wait in vain.
  // The tutorial is then not completed.
  Load();
  EXPECT_FALSE(tutorials.TutorialsCompleted());
}
}  // namespace
