/*
 * Drives PresenceManager through changes of scene, ordered by the server or begun by the game, and
 * checks what stands, what stays loaded and what the player sees meanwhile. The tests dispatch a
 * ChangeSceneCommand or call Transition, let frames pass and wait until IsTransitioning turns
 * false. StartupData and SlowScene serve as brakes: while the one is loading or the other isn't
 * ready, a transition stays open and can be looked at halfway. The last fixture uses a local game
 * server instead, to see that commands wait for their scene.
 */
#include "core/scenes/SceneContainer.h"
#include "core/scenes/SceneLoader.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/game/NewsFeedService.h"
#include "engine/Background.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Control.h"
#include "net/presence/PresenceManager.h"
#include "protocol/match/Turns.h"
#include "protocol/menu/ScreenEvents.h"
#include "tests/net/OnlineTest.h"
#include "tests/ui/ScreenTest.h"
#include "ui/loading/LoadingScreen.h"

namespace {
using testing::ElementsAre;
using Reason = ChangeSceneReason;

struct StartupData : Component, IStartupData {
  bool HaveCome() const override { return false; }
  bool IsTelling() const override { return false; }
  void RequestDatabases() override {}
  bool DatabasesLoading() const override { return loading; }
  bool loading = false;
};

/// A scene that gets ready when the test says so.
struct SlowScene : Component, ISceneController {
  bool IsReady() const override { return ready; }
  // Static, because the component is built from a template by name and the test never holds it. It
  // keeps its value from one test to the next, so a test has to set it before use.
  static inline bool ready = false;
  BOOST_DESCRIBE_CLASS(SlowScene, (Component), (), (), ())
};
REGISTER_COMPONENT(SlowScene);

/// The player in the game's real scenes.
class PresenceManagerTest : public ScreenTest {
 protected:
  PresenceManagerTest() {
    around.Destroy();
    Frame();
    data = &container.Add<StartupData>();
    games = Assets::Load<TemplateFile>("GameContainer");
    EXPECT_TRUE(PlayUntil([this] { return games.Done(); }));
    Instantiate(Template<>("GameContainer"), container);
    Listen<TransitionSceneEvent>([this](const TransitionSceneEvent& event) {
      moves.push_back(event.FromScene + " > " + event.ToScene);
    });
    Service<PresenceManager>();
    Service<NewsFeedService>();
  }
  /// The menu asks for its data, and there is no network: those pop-ups come first.
  bool SeeRetry() {
    // At most 40 rounds of half a second of game time, 20 seconds in all. Work in the background
    // is finished first in each round, so a slow machine doesn't use them up. OK is raised on the
    // button itself, without a finger.
    for (int i = 0; i < 40 && !Seen("Retry"); ++i) {
      Background::Finish();
      Run(0.5);
      if (Object* ok = Seen("OK")) ok->Get<Button>()->clicked.Raise();
    }
    return Seen("Retry");
  }
  void AddTemplate(const std::string& key, const std::string& text) {
    // A later text under the same key takes the place of the former; the tests of broken scenes
    // rely on that.
    Assets::Add<TemplateFile>(key, TemplateFile::Read(key, text));
  }
  void ServerSays(const SceneInfo& scene, Reason reason = Reason::Tutorial) {
    view.DispatchEvent(ChangeSceneCommand{.Scene = scene, .Reason = reason});
  }
  bool Arrive() {
    return PlayUntil([this] { return !Service<PresenceManager>().IsTransitioning(); });
  }
  std::string Scene() { return Service<SceneLoader>().CurrentScene(); }
  std::vector<std::string> ScenesThatStand() {
    std::vector<std::string> names;
    for (const auto* each : container.FindAll<SceneContainer>())
      names.push_back(each->GetObject().Name());
    return names;
  }

  StartupData* data = nullptr;
  AssetHandle<TemplateFile> games;
  std::vector<std::string> moves;
};

TEST_F(PresenceManagerTest, FollowsTheServerFromSceneToScene) {
  // The databases hold the transition open: the move is announced at once, with Bootstrapper as
  // the place he comes from, but no scene is current until loading is false.
  data->loading = true;
  ServerSays({"MainMenuMapScene", ""}, Reason::DefaultToMenu);
  EXPECT_THAT(moves, ElementsAre("Bootstrapper > MainMenuMapScene"));
  Run(0.2);
  EXPECT_TRUE(Seen("LoadingScreenSplash"));
  EXPECT_EQ(Scene(), "");
  data->loading = false;
  ASSERT_TRUE(Arrive());
  Run(0.5);
  EXPECT_FALSE(Seen("LoadingScreenSplash"));
  EXPECT_EQ(Pointers::Of(world).DragThreshold(), 40);

  auto& assets = Service<AssetLoader>();
  const auto load = [&](const char* key) {
    assets.Load<Sprite>(
        {.RequestingContext = view, .AssetKey = key, .OnLoadSuccessAction = [](auto&) {}});
    EXPECT_TRUE(PlayUntil([&] { return assets.GetLoadedAsset(key).Done(); }));
  };
  // An icon loaded in the menu has to be dropped together with it, while the new scene's own
  // template stays loaded.
  load("Icons[Star]");
  Service<PresenceManager>().ActiveGameType = GameType::Ranked;
  const Ref<Object> menu = Seen("MainMenuMapScene");
  ServerSays({"GameSceneContainer", ""}, Reason::RejoinMatch);
  ASSERT_TRUE(Arrive());
  EXPECT_EQ(Scene(), "GameSceneContainer");
  Frame();
  EXPECT_FALSE(menu);
  EXPECT_THAT(ScenesThatStand(), ElementsAre("GameSceneContainer"));
  EXPECT_FALSE(assets.GetLoadedAsset("Icons[Star]"));
  EXPECT_TRUE(assets.GetLoadedAsset("SceneContainers/GameSceneContainer"));
  EXPECT_EQ(Service<PresenceManager>().ActiveGameType, GameType::Unknown);
  EXPECT_EQ(Pointers::Of(world).DragThreshold(), 10);
}

TEST_F(PresenceManagerTest, OnlyRemindersAreIgnored) {
  AddTemplate("Lesson", "{}");
  // He has to be in the menu already: the same DefaultToMenu does move a player who is nowhere
  // yet, as the first test shows.
  ServerSays(PresenceManager::MainMenuSceneInfo);
  ASSERT_TRUE(Arrive());
  // The first four rows name the scene he is in and bring nothing along, so no move is announced.
  // The next three reasons move him even so, and RejoinMatch does too once it has a payload.
  const struct {
    Reason reason;
    const char* payload;
    bool moves;
  } cases[] = {{Reason::DefaultToMenu, "", false},
               {Reason::RejoinMatch, "", false},
               {Reason::RejoinMatchmaking, "", false},
               {Reason::RejoinInvitation, "", false},
               {Reason::Unknown, "", true},
               {Reason::RejoinMatchReloadForSyncBatch, "", true},
               {Reason::FailedToCreateMatch, "", true},
               {Reason::RejoinMatch, "Lesson", true}};
  for (const auto& [reason, payload, goes] : cases) {
    moves.clear();
    ServerSays({"MainMenuMapScene", payload}, reason);
    EXPECT_EQ(moves.size(), goes ? 1u : 0u) << int(reason);
    ASSERT_TRUE(Arrive());
  }
  EXPECT_EQ(Seen("Lesson")->Parent()->Name(), "MainMenuMapScene");
}

TEST_F(PresenceManagerTest, TheLatestSceneWins) {
  // The first transition is held and then let go for one frame, so the second command meets it on
  // its way. The second move is counted from GameSceneContainer, although he hasn't arrived there.
  data->loading = true;
  ServerSays(PresenceManager::GameSceneInfo);
  Run(0.1);
  data->loading = false;
  Frame();
  ServerSays(PresenceManager::MainMenuSceneInfo);
  EXPECT_THAT(moves, ElementsAre("Bootstrapper > GameSceneContainer",
                                 "GameSceneContainer > MainMenuMapScene"));
  ASSERT_TRUE(Arrive());
  Run(0.5);
  EXPECT_THAT(ScenesThatStand(), ElementsAre("MainMenuMapScene"));
  EXPECT_FALSE(LoadingScreen::IsActive());

  // One that leads nowhere leaves the player where he is.
  data->loading = true;
  ServerSays(PresenceManager::GameSceneInfo);
  Run(0.1);
  ServerSays({});
  Run(0.7);
  EXPECT_FALSE(LoadingScreen::IsActive() || Service<PresenceManager>().IsTransitioning() ||
               Service<SceneLoader>().IsLoading());
  EXPECT_THAT(ScenesThatStand(), ElementsAre("MainMenuMapScene"));
}

TEST_F(PresenceManagerTest, WhatWasLeftForTheNextSceneRunsBeforeItIsSeen) {
  struct Guide : Component {
    Task OpenByteZone() {
      co_await Pause(0.2);
      opened = true;
    }
    bool opened = false;
  };
  auto& guide = container.Add<Guide>();
  SlowScene::ready = false;
  AddTemplate("SceneContainers/SlowScene", R"({ "SceneContainer": {}, "SlowScene": {} })");
  // The routine is taken out of the cache on the way, so it can't run again for a later scene; the
  // removal further down finds nothing left.
  Service<AppState>().SetMemoryCacheVariable<PresenceManager::PostSceneLoadRoutine>(
      StateKeys::PostSceneLoadRoutine, [&] { return guide.OpenByteZone(); });
  std::string arrivedIn;
  // The callback runs when the new scene is already current but the transition is still open, and
  // before the stored routine has ended. An exception from it doesn't stop the transition, which
  // goes on to its end.
  Service<PresenceManager>().Transition({"SlowScene", ""}, [&] {
    arrivedIn = Scene();
    throw std::runtime_error("the waiting screen is broken");
  });
  Run(0.5);
  EXPECT_EQ(arrivedIn, "");
  SlowScene::ready = true;
  // Shorter than the routine's pause of 0.2 seconds, so the checks below fall between the arrival
  // and the end of the transition.
  Run(0.1);
  EXPECT_EQ(arrivedIn, "SlowScene");
  EXPECT_TRUE(Service<PresenceManager>().IsTransitioning() && !guide.opened);
  ASSERT_TRUE(Arrive());
  EXPECT_TRUE(guide.opened);
  EXPECT_FALSE(Service<AppState>().RemoveMemoryCacheVariable(StateKeys::PostSceneLoadRoutine));

  // Whoever sets out again on arrival gets there.
  Service<PresenceManager>().Transition(PresenceManager::GameSceneInfo, [this] {
    Service<PresenceManager>().Transition(PresenceManager::MainMenuSceneInfo);
  });
  ASSERT_TRUE(Arrive());
  EXPECT_EQ(Scene(), "MainMenuMapScene");
  EXPECT_EQ(Logged("Transition complete: scene: GameSceneContainer"), 0);
}

TEST_F(PresenceManagerTest, ASceneThatCantBeLoadedIsTriedAgain) {
  ServerSays(PresenceManager::MainMenuSceneInfo);
  ASSERT_TRUE(Arrive());
  // Three ways to fail: no template under the key at all, JSON that breaks off, and a template
  // without a SceneContainer. In each case the old scene stays and the transition remains open
  // until a button is tapped.
  for (const char* broken : {"", "{ \"SceneContainer\": ", "{}"}) {
    if (*broken) AddTemplate("SceneContainers/Roof", broken);
    Service<PresenceManager>().Transition({"Roof", ""});
    ASSERT_TRUE(SeeRetry()) << broken;
    Run(0.3);
    EXPECT_EQ(Scene(), "MainMenuMapScene");
    EXPECT_TRUE(Service<PresenceManager>().IsTransitioning());
    finger.Tap("Main Menu");
    ASSERT_TRUE(Arrive());
    EXPECT_THAT(ScenesThatStand(), ElementsAre("MainMenuMapScene"));
  }
  Service<PresenceManager>().Transition({"Roof", ""});
  ASSERT_TRUE(SeeRetry());
  Run(0.3);
  // The template is mended while the pop-up is open, so Retry has to load it afresh rather than
  // repeat the failure.
  AddTemplate("SceneContainers/Roof", R"({ "SceneContainer": {} })");
  finger.Tap("Retry");
  ASSERT_TRUE(Arrive());
  EXPECT_EQ(Scene(), "Roof");
}

TEST_F(PresenceManagerTest, NoSceneBeginsWithoutWhatTheServerSendsAlong) {
  ServerSays(PresenceManager::MainMenuSceneInfo);
  ASSERT_TRUE(Arrive());
  // There is something under this key, but it can't be loaded.
  Assets::Add<std::string>("Lesson", std::make_shared<std::string>());
  ServerSays({"MainMenuMapScene", "Lesson"});
  ASSERT_TRUE(SeeRetry());
  Run(0.3);
  AddTemplate("Lesson", "{}");
  finger.Tap("Retry");
  ASSERT_TRUE(Arrive());
  EXPECT_TRUE(Seen("Lesson"));
}

TEST_F(PresenceManagerTest, WhoeverLeavesAMatchSceneThatCantBeLoadedLeavesTheMatch) {
  ServerSays(PresenceManager::MainMenuSceneInfo);
  ASSERT_TRUE(Arrive());
  // Again a template without a SceneContainer, this time for the match. Going to the main menu
  // from here sends both the cancellation of the search and the command to quit, once each.
  AddTemplate("SceneContainers/GameSceneContainer", "{}");
  Service<PresenceManager>().Transition(PresenceManager::GameSceneInfo);
  ASSERT_TRUE(SeeRetry());
  Run(0.3);
  finger.Tap("Main Menu");
  EXPECT_EQ(Logged("command CancelMatchmakingRequest"), 1);
  EXPECT_EQ(Logged("command MatchQuitCommand"), 1);
}

TEST_F(PresenceManagerTest, APopUpThatTellsWhyItTakesSoLongIsSeen) {
  // Stays true to the end, so the loading screen is up the whole time and the finger reaches OK
  // only if the pop-up lies above it.
  data->loading = true;
  ServerSays(PresenceManager::MainMenuSceneInfo);
  Run(0.1);
  device.assumedReachability = Reachability::None;
  Service<NetworkedConnection>().DisplayNetworkError();
  ASSERT_TRUE(PlayUntil([this] { return Seen("OK"); }));
  Run(0.3);
  finger.Tap("OK");  // fails below the loading screen
  Run(0.3);
  EXPECT_FALSE(Seen("OK"));
}

/// With the local game server.
class SceneChangeOnlineTest : public OnlineTest {};

TEST_F(SceneChangeOnlineTest, NothingOfAMatchIsMissedWhileItsSceneLoads) {
  around.Destroy();
  Frame();
  container.Add<StartupData>();
  AssetLoader::BuiltInContent = "build/content";
  auto& presence = Service<PresenceManager>();
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  ASSERT_TRUE(
      PlayUntil([&] { return Service<SceneLoader>().CurrentScene() == "MainMenuMapScene"; }));

  std::vector<std::string> scenes;
  Listen<SetRoundNumCommand>(
      [&](const auto&) { scenes.push_back(Service<SceneLoader>().CurrentScene()); });
  // The command follows the change of scene without a pause. The listener notes which scene is
  // current on delivery, so one delivered too early would be recorded under the menu's name.
  server->LatestPlayer()->ChangeScene("GameSceneContainer", Reason::Tutorial);
  server->LatestPlayer()->Play(SetRoundNumCommand{.value = 1});
  ASSERT_TRUE(PlayUntil([&] { return !scenes.empty(); }));
  EXPECT_THAT(scenes, ElementsAre("GameSceneContainer"));
  EXPECT_FALSE(presence.IsTransitioning());
  Assets::Close();
}
}  // namespace
