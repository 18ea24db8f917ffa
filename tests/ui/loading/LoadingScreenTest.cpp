/*
 * Drives the loading screen through the events the game sends: show and hide requests in the name
 * of a component, and download progress. The fixture puts the game's container template into the
 * scene and offers two requesters, menu and login. The tests then let time pass and look at what
 * is visible, because the screen comes and goes in steps and an action passed along with a request
 * may have to wait for one of them.
 */
#include "engine/scene/Template.h"
#include "engine/ui/GroupFade.h"
#include "tests/ui/ScreenTest.h"
#include "ui/loading/LoadingScreen.h"

namespace {
constexpr const char* kSplash = "LoadingScreenSplash";
constexpr const char* kTransition = "LoadingScreenTransition";

class LoadingScreenTest : public ScreenTest {
 protected:
  LoadingScreenTest() {
    loaded = Assets::Load<TemplateFile>("GameContainer");
    // The template has to be there before it can be instantiated in the next line.
    EXPECT_TRUE(PlayUntil([this] { return loaded.Done(); }));
    Instantiate(Template<>("GameContainer"), container);
  }
  void Show(Component& who, LoadingStyle style = LoadingStyle::Splash,
            std::function<void()> action = {}) {
    view.DispatchEvent(ShowLoadingScreenCommand{who, style, std::move(action)});
  }
  void Hide(Component& who) { view.DispatchEvent(HideLoadingScreenCommand{who}); }
  void Load(int64_t bytes, int64_t all, bool synchronous = true) {
    view.DispatchEvent(AssetLoader::AssetLoadingProgressed{bytes, all, synchronous, "asap"});
  }

  AssetHandle<TemplateFile> loaded;
  Component& menu = Object::Create("Menu", &container).Add<Component>();
  Component& login = Object::Create("Login", &container).Add<Component>();
};

TEST_F(LoadingScreenTest, StaysUntilNobodyNeedsIt) {
  EXPECT_FALSE(Seen(kSplash));
  // Requests count by who makes them: the single Hide below takes back both of these, and only
  // login is left.
  for (int i = 0; i < 2; ++i) Show(menu);
  Show(login);
  Hide(menu);
  EXPECT_EQ(Logged("[LOAD] Showing load screen, requests: Show: Login"), 1);
  Run(0.3);
  EXPECT_TRUE(Seen(kSplash) && LoadingScreen::IsActive());

  world.SetTimeScale(0);  // it leaves all the same
  Hide(login);
  Run(0.15);
  // The splash is on its way out but still exists. A new request brings it back to full at once
  // instead of fading it in again.
  const GroupFade& fade = *Seen(kSplash)->Get<GroupFade>();
  EXPECT_LT(fade.Alpha(), 1);
  Show(menu);
  EXPECT_EQ(fade.Alpha(), 1);
  Run(0.3);
  EXPECT_TRUE(Seen(kSplash));

  // Whoever is gone can't take his request back.
  menu.GetObject().Destroy();
  Run(0.15);
  EXPECT_TRUE(LoadingScreen::IsActive());
  Run(0.15);
  EXPECT_FALSE(Seen(kSplash) || LoadingScreen::IsActive());
  view.DispatchEvent(ShowLoadingScreenCommand{});
  EXPECT_EQ(Logged("ShowLoadingScreen request with null context"), 1);
  EXPECT_FALSE(LoadingScreen::IsActive());
}

TEST_F(LoadingScreenTest, OverWhatHasBeenSeenTheSplashOpensFirst) {
  int moves = 0;
  const auto move = [&] { ++moves; };
  Show(menu, LoadingStyle::Splash, move);
  EXPECT_EQ(moves, 1) << "as the game starts it is there already";
  Hide(menu);
  Run(0.3);
  // Now the game has been visible, so the action has to wait until the splash covers it: not yet
  // after 0.1 seconds, but within 0.3.
  Show(login, LoadingStyle::Splash, move);
  Run(0.1);
  EXPECT_EQ(moves, 1);
  Run(0.2);
  EXPECT_EQ(moves, 2);
}

TEST_F(LoadingScreenTest, TheSunRisesWithTheDownload) {
  Show(menu);
  EXPECT_FALSE(Seen("Tube"));
  // Progress that isn't synchronous doesn't bring up the bar.
  Load(10, 100, false);
  EXPECT_FALSE(Seen("Tube"));
  Load(10, 100);
  // Gives the runner time to reach its place, so that the two positions can be compared.
  Run(1);
  const float before = Seen("Runner")->GetRect().WorldPosition().x;
  EXPECT_EQ(TextOf("Percent"), "10%");
  EXPECT_THAT(TextOf("VersionText"), testing::HasSubstr(device.application.version));
  Load(64, 100);
  Run(1);
  EXPECT_EQ(TextOf("Percent"), "64%");
  EXPECT_GT(Seen("Runner")->GetRect().WorldPosition().x, before + 100);
  Load(100, 100);
  EXPECT_FALSE(Seen("Tube"));
}

TEST_F(LoadingScreenTest, AMoveHappensWhileNothingIsSeen) {
  std::vector<std::string> done;
  // The name is captured by value, since the parameter is gone when the inner function runs; the
  // list is shared by reference.
  const auto move = [&](const char* name) { return [&done, name] { done.push_back(name); }; };
  Show(menu, LoadingStyle::Transition, move("enter"));
  EXPECT_FALSE(Seen(kSplash));
  Hide(menu);  // too early: it still comes in
  Run(0.05);
  EXPECT_TRUE(done.empty());
  Run(0.4);
  EXPECT_THAT(done, testing::ElementsAre("enter"));
  Run(0.5);
  EXPECT_FALSE(Seen(kTransition) || LoadingScreen::IsActive());

  Show(menu, LoadingStyle::Transition, move("go on"));
  Hide(menu);
  Show(login);  // whoever needs another one shares this
  Run(1);
  EXPECT_TRUE(Seen(kTransition));
  EXPECT_FALSE(Seen(kSplash));
  EXPECT_FALSE(Seen("Tube"));
  Load(30, 100);
  EXPECT_EQ(TextOf("Percent"), "30%");
  // The screen already covers everything for login, so the action needn't wait for it to come in
  // and is done within 0.1 seconds.
  Show(menu, LoadingStyle::Transition, move("leave"));
  Run(0.1);
  EXPECT_THAT(done, testing::ElementsAre("enter", "go on", "leave"));
  // Login still needs the screen, so it stays until that request is taken back too.
  Hide(menu);
  Run(1);
  EXPECT_TRUE(Seen(kTransition));
  Hide(login);
  Run(1);
  EXPECT_FALSE(Seen(kTransition));
}
}  // namespace
