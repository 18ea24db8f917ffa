/*
 * Drives the arrival in the main menu through PresenceManager transitions and checks what the
 * player finds there: a ready menu, no leftover loading screen and tabs announced in order. The
 * fixture loads the GameContainer template, connects by hand and feeds in a database answer, so
 * that a test only has to call GoToMenu and then Arrive. Break spoils the template of one screen
 * and has to come before GoToMenu, which sets off the loading.
 */
#include "core/scenes/SceneLoader.h"
#include "data/DatabaseLoader.h"
#include "data/game/NewsFeedService.h"
#include "menu/MainMenu.h"
#include "menu/invitations/ChallengeNotificationScreen.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "net/NetworkedConnection.h"
#include "net/presence/PresenceManager.h"
#include "progression/journey/DivudaMap.h"
#include "tests/ui/ScreenTest.h"
#include "ui/loading/LoadingScreen.h"

namespace {
using Page = MainMenuNavigation::Page;

class MainMenuTest : public ScreenTest {
 protected:
  MainMenuTest() {
    around.Destroy();
    scene.Destroy();
    Frame();
    game = Assets::Load<TemplateFile>("GameContainer");
    // The template has to be loaded before Instantiate uses it. EXPECT is used because the ASSERT
    // macros can't be used in a constructor.
    EXPECT_TRUE(PlayUntil([this] { return game.Done(); }));
    Instantiate(Template<>("GameContainer"), container);
    Service<NewsFeedService>();
    Service<PresenceManager>();
    Service<DatabaseLoader>();
    // Whoever has had his data once gets into the menu even without a session.
    device.assumedReachability = Reachability::LocalNetwork;
    // Connecting by itself is switched off first, so that the one connection is the one made here.
    Service<NetworkedConnection>().ToggleAutoConnect(false);
    Service<NetworkedConnection>().Debug_Connect();
    view.DispatchEvent(DatabaseInitializationResponse{
        .ResponseBatch = {R"({"command_type":"HeartbeatResponse","command_data":{}})"}});
  }
  void GoToMenu() { Service<PresenceManager>().Transition(PresenceManager::MainMenuSceneInfo); }
  bool Arrive() {
    return PlayUntil([this] { return !Service<PresenceManager>().IsTransitioning(); });
  }
  void Break(const char* screen) {
    const std::string key = std::string("Screens/") + screen;
    // What is read from "{}" takes the key of the real screen, so whoever loads that key gets a
    // template with nothing in it.
    Assets::Add<TemplateFile>(key, TemplateFile::Read(key, "{}"));
  }

  AssetHandle<TemplateFile> game;
};

TEST_F(MainMenuTest, OpensAtHomeOnceAllIsThere) {
  std::vector<Page> pages;
  // Listening starts before the transition, or the first Home would be missed.
  Listen<MainMenuNavigation::TabChangedEvent>(
      [&](const auto& event) { pages.push_back(event.newPage); });
  GoToMenu();
  ASSERT_TRUE(PlayUntil([this] { return container.Find<MainMenu>() != nullptr; }));
  const MainMenu& menu = *container.Find<MainMenu>();
  EXPECT_FALSE(menu.IsReady());
  ASSERT_TRUE(PlayUntil([] { return LoadingScreen::IsActive(); }));
  ASSERT_TRUE(Arrive());
  EXPECT_TRUE(menu.IsReady());
  Run(0.5);
  EXPECT_FALSE(LoadingScreen::IsActive());
  EXPECT_TRUE(container.Find<DivudaMap>() && container.Find<ChallengeNotificationScreen>());
  EXPECT_EQ(Logged("Waiting on connection"), 0);

  finger.Tap("EventsTab");
  Run(0.5);
  // The fling and OpenPage together may add only one Home to the list: a page that is already open
  // isn't announced again.
  finger.Fling("Events", {500, 0});
  Run(0.5);
  container.Find<MainMenuNavigation>()->OpenPage(Page::Home);
  Run(0.5);
  EXPECT_THAT(pages, testing::ElementsAre(Page::Home, Page::Events, Page::Home));
}

TEST_F(MainMenuTest, GoesOnWithoutAScreenThatCantBeLoaded) {
  Break("ChallengeNotificationScreen");
  GoToMenu();
  ASSERT_TRUE(Arrive());
  EXPECT_EQ(Logged("ChallengeNotificationScreen can't be loaded"), 2);
  EXPECT_TRUE(container.Find<MainMenuNavigation>());
  EXPECT_FALSE(Seen("Retry"));

  // The screen broken above stays broken, so now both are missing. The transition must still end,
  // with an offer to try again.
  Break("MainMenuNavigation");
  GoToMenu();
  ASSERT_TRUE(Arrive());
  ASSERT_TRUE(PlayUntil([this] { return Seen("Retry"); })) << "nobody stands before an empty city";
}

TEST_F(MainMenuTest, ALeftMenuTakesItsLoadingScreenAlong) {
  GoToMenu();
  ASSERT_TRUE(PlayUntil([this] { return container.Find<MainMenu>() != nullptr; }));
  // The menu exists but Arrive wasn't awaited, so this transition begins while the first is under
  // way.
  Service<PresenceManager>().Transition(PresenceManager::GameSceneInfo);
  ASSERT_TRUE(Arrive());
  Run(4);  // the match waits in vain for something to show
  EXPECT_FALSE(LoadingScreen::IsActive());
}
}  // namespace
