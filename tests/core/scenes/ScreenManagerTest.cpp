/*
 * Loads small screens from a catalogue of its own and checks how the screen manager creates,
 * shares, stacks and drops them. The fixture writes the templates and waits for the asset loader;
 * a test then builds a scene, without which no screen appears, and asks for screens by their type.
 * The answers come through callbacks in later frames, or at once when the screen exists already.
 */
#include "core/assets/AssetLoader.h"
#include "core/scenes/CoversMenu.h"
#include "core/scenes/SceneContainer.h"
#include "core/scenes/ScreenManager.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/TouchReceiver.h"
#include "tests/core/GameTest.h"
#include "tests/engine/assets/ContentFolder.h"

namespace {
using testing::ElementsAre;
using Sorting = std::pair<std::string, int>;  // layer and order

struct TestShop : Component, IFadesAway {
  // Set by a test to stand for a screen that begins to close, which is what Show waits for.
  bool isClosing = false;
  bool IsClosing() const override { return isClosing; }
  BOOST_DESCRIBE_CLASS(TestShop, (Component), (), (), ())
};
struct TestNews : Component {
  BOOST_DESCRIBE_CLASS(TestNews, (Component), (), (), ())
};
// Says that it is the home page, and as such stays beneath the other screens even when it is asked
// for again.
struct TestMenu : Component, IMenuPages {
  int CurrentPage() const override { return 0; }
  bool IsHome() const override { return true; }
  BOOST_DESCRIBE_CLASS(TestMenu, (Component), (), (), ())
};
// Has no entry in the catalogue, so loading it fails.
struct TestNowhere : Component {
  BOOST_DESCRIBE_CLASS(TestNowhere, (Component), (), (), ())
};
// Registration lets the templates below name these components.
REGISTER_COMPONENT(TestShop);
REGISTER_COMPONENT(TestNews);
REGISTER_COMPONENT(TestMenu);
REGISTER_COMPONENT(TestNowhere);

class ScreenManagerTest : public GameTest {
 protected:
  ScreenManagerTest() {
    AddScreen("TestShop", R"({"rect": "fill", "TestShop": {}})");
    AddScreen("TestMenu", R"({"rect": "fill", "TestMenu": {}})");
    AddScreen(
        "TestNews",
        R"({"rect": "fill", "TestNews": {}, "UiRoot": {"layer": "PopUp", "overrideSorting": true}})");
    content.WriteCatalogue();
    AssetLoader::BuiltInContent = content.path;
    // Waits here so that the tests deal with the loading of screens alone, and not with that of
    // the catalogue.
    EXPECT_TRUE(PlayUntil([this] {
      return Service<AssetLoader>().InitializationStatus() == AssetLoader::InitializeStatus::Ready;
    }));
  }
  // Closes the assets while the content folder, a member, still exists.
  ~ScreenManagerTest() override { Assets::Close(); }

  void AddScreen(const std::string& name, const std::string& text) {
    content.AddFile(name + ".jsonc", text);
    // The manager finds a screen by the name of its type, so key and component must be called the
    // same.
    content.AddKey("Screens/" + name, "Template", name + ".jsonc");
  }
  /// A scene whose screens keep clear of the device's corners.
  Object& Scene(const char* name) {
    Object& scene = Object::Create(name, &container);
    scene.Add<SceneContainer>();
    Object& root = Object::Create("Root", &scene);
    root.Add<UiRoot>();
    // Screens are hung below this object and fill it.
    Object::Create("SafeArea", &root).GetRect().FillParent();
    return scene;
  }
  // Plays on until the callback has delivered the screen, so a test can use it in the next line.
  template <class T>
  T& Open(ScreenOptions options = {}) {
    T* opened = nullptr;
    Service<ScreenManager>().Get<T>([&](T& screen) { opened = &screen; }, std::move(options));
    EXPECT_TRUE(PlayUntil([&] { return opened; }));
    return *opened;
  }

  ContentFolder content;
};

TEST_F(ScreenManagerTest, AScreenIsMadeOnceForAllWhoAsk) {
  Scene("Menu");
  std::vector<TestShop*> got;
  const auto keep = [&](TestShop& shop) { got.push_back(&shop); };
  auto& screens = Service<ScreenManager>();
  // TryGet doesn't load: with no screen there it returns false and leaves the callback alone.
  EXPECT_FALSE(screens.TryGet<TestShop>(keep));
  for (int tap = 0; tap < 2; ++tap) screens.Get<TestShop>(keep);  // the second is dropped
  screens.Get<TestShop>(keep, {.OnFailed = [] { FAIL(); }});      // whoever waits for it joins
  EXPECT_TRUE(got.empty());
  // Three requests, two answers: the first and the one that joined. The third entry comes from the
  // call below, which is answered at once.
  ASSERT_TRUE(PlayUntil([&] { return got.size() >= 2; }));
  screens.Get<TestShop>(keep);
  EXPECT_THAT(got, ElementsAre(got[0], got[0], got[0]));

  Object& shop = got[0]->GetObject();
  EXPECT_FALSE(shop.IsActive());
  EXPECT_EQ(shop.Name(), "TestShop");
  EXPECT_EQ(shop.Parent()->Name(), "SafeArea");
  EXPECT_EQ(shop.GetRect().Size(), shop.Parent()->GetRect().Size());
  // Forgets the screen, so the next request has to make a new one.
  screens.Unload();
  EXPECT_NE(&Open<TestShop>(), got[0]);
}

TEST_F(ScreenManagerTest, LaterScreensLieAboveEarlierOnes) {
  Scene("Menu");
  // Pairs compare the layer first and the order second, so within one layer the comparisons below
  // decide by order.
  const auto sorting = [](const Component& screen) {
    const auto& root = *screen.GetObject().Get<UiRoot>();
    return Sorting(root.Layer(), root.Order());
  };
  // Unregistered screens aren't shared: each request makes another one, placed one order higher
  // than the last.
  TestShop& first = Open<TestShop>({.Registered = false});
  TestShop& second = Open<TestShop>({.Registered = false});
  EXPECT_NE(&first, &second);
  EXPECT_EQ(sorting(first), Sorting("ScreenManager", 0));
  EXPECT_EQ(sorting(second), Sorting("ScreenManager", 1));
  second.GetObject().Get<UiRoot>()->SetOrder(7);
  // Placed directly above the canvas it comes from: that has order 7, so this one gets 8.
  TestShop& above =
      Open<TestShop>({.Registered = false, .OriginCanvas = second.GetObject().Get<UiRoot>()});
  EXPECT_EQ(sorting(above), Sorting("ScreenManager", 8));
  EXPECT_TRUE(above.GetObject().Get<TouchReceiver>());
  // One that has its own place keeps it.
  EXPECT_EQ(sorting(Open<TestNews>()), Sorting("PopUp", 0));

  // Asked for again, it comes before all others, open or not; but the menu stays beneath.
  TestMenu& menu = Open<TestMenu>();
  TestShop& shop = Open<TestShop>();
  EXPECT_EQ(&Open<TestMenu>(), &menu);
  EXPECT_GT(sorting(shop), sorting(menu));
  for (bool isOpen : {false, true}) {
    shop.GetObject().SetActive(isOpen);
    // An unregistered screen takes the top place first. Asking for the shop again must lift it
    // above that, whether it is closed or open.
    const Sorting other = sorting(Open<TestShop>({.Registered = false}));
    EXPECT_EQ(&Open<TestShop>(), &shop);
    EXPECT_GT(sorting(shop), other);
  }
}

TEST_F(ScreenManagerTest, AScreenIsShownUntilItCloses) {
  Scene("Menu");
  auto& screens = Service<ScreenManager>();
  TestShop* shop = nullptr;
  // The task runs as long as the screen is open, so its end tells the caller that the player is
  // done with it.
  const TaskHandle showing = screens.Run(screens.Show<TestShop>([&](TestShop& opened) {
    shop = &opened;
    shop->GetObject().SetActive(true);
  }));
  ASSERT_TRUE(PlayUntil([&] { return shop; }));
  Frame();
  EXPECT_TRUE(showing.Running());
  shop->isClosing = true;
  Frame();
  EXPECT_FALSE(showing.Running());
  // A closed screen is given up, and the next request makes a new one.
  EXPECT_FALSE(screens.TryGet<TestShop>());
  EXPECT_NE(&Open<TestShop>(), shop);

  // For a screen that can't be loaded the task ends as well, without calling back; otherwise
  // whoever awaits it would hang.
  const TaskHandle missing = screens.Run(screens.Show<TestNowhere>([](auto&) { FAIL(); }));
  EXPECT_TRUE(PlayUntil([&] { return !missing.Running(); }));
}

TEST_F(ScreenManagerTest, WhoeverAsksForAScreenThatIsMissingIsTold) {
  Scene("Menu");
  int failures = 0;
  // The second round shows that a failed load is forgotten: a new request starts afresh and is
  // told of its failure again.
  for (int i = 0; i < 2; ++i) {
    Service<ScreenManager>().Get<TestNowhere>();  // the next one joins this load
    Service<ScreenManager>().Get<TestNowhere>([](auto&) { FAIL(); },
                                              {.OnFailed = [&] { ++failures; }});
    EXPECT_TRUE(PlayUntil([&] { return failures == i + 1; }));
  }
}

TEST_F(ScreenManagerTest, ScreensGoWithTheirSceneAndWaitForTheNext) {
  Object& menu = Scene("Menu");
  Open<TestShop>();
  menu.Destroy();
  TestShop* shop = nullptr;
  Service<ScreenManager>().Get<TestShop>([&](TestShop& opened) { shop = &opened; });
  // With no scene to hold it, the request waits through these frames instead of failing, and is
  // met when Match appears.
  for (int i = 0; i < 20; ++i) Frame();
  EXPECT_EQ(shop, nullptr);
  const Object& match = Scene("Match");
  ASSERT_TRUE(PlayUntil([&] { return shop; }));
  EXPECT_TRUE(shop->GetObject().IsBelow(match));
}
}  // namespace
