#pragma once

#include "core/GameEventDispatcher.h"
#include "core/Settings.h"
#include "core/UpperServices.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "net/NetworkedConnection.h"
#include "net/commands/SceneInfo.h"
#include "tests/engine/Waiting.h"
#include "ui/widgets/Popup.h"

/// The services around the connection, as far as it asks them.
class GameAround : public Component,
                   public ISceneState,
                   public ISceneTransitions,
                   public IStartupData,
                   public IArticleQueue {
 public:
  std::string CurrentScene() const override { return scene; }
  bool IsLoadingScene() const override { return loading; }
  // The scene changes at once and the callback is never called, so nothing that waits for it goes
  // on here.
  void Transition(const SceneInfo& to, std::function<void()>) override { scene = to.Scene; }
  bool IsTransitioning() const override { return transitioning; }
  void RequestDatabases() override { ++databaseRequests; }
  bool DatabasesLoading() const override { return databasesLoading; }
  void ShowArticle(std::shared_ptr<ArticleBase> article, bool) override {
    // The cast isn't checked, so whatever is shown here has to be a Popup.
    popups.push_back(std::static_pointer_cast<Popup>(article));
  }

  std::string scene = "MainMenuMapScene";
  bool loading = false;
  bool transitioning = false;
  int databaseRequests = 0;
  bool databasesLoading = false;
  std::vector<std::shared_ptr<Popup>> popups;
};

/// A game on a fresh device, and all that it logs.
class TestGame : public testing::Test {
 protected:
  TestGame() {
    MainThread::Claim();
    // The members exist before this runs, so what their construction logs isn't kept.
    SetLogSink([this](LogLevel, std::string_view line) { log.emplace_back(line); });
    device.assumedReachability = Reachability::LocalNetwork;
  }
  ~TestGame() override {
    // Tokens begin like this.
    EXPECT_EQ(Logged("eyJ"), 0) << "a secret is in the log";
    SetLogSink({});
    DateTime::SetClock({});
    Settings::Current() = _settings;
  }

  void SignIn() { Await(device.identity->SignInAnonymously()); }

  template <class T>
  T& Service() {
    // There is no check for null, so a test that expects a service to be gone must call
    // view.GetService itself.
    return *view.GetService<T>();
  }
  template <class E>
  void Listen(std::function<void(const E&)> listener) {
    Service<GameEventDispatcher>().AddListener<E>(std::move(listener), &view);
  }
  // Counts lines, not occurrences: a line that has the text twice counts once.
  int Logged(std::string_view text) const {
    return int(std::count_if(log.begin(), log.end(), [&](const std::string& line) {
      return line.find(text) != std::string::npos;
    }));
  }

  // The order of these members matters: device is built from folder.path, and container must exist
  // before around and view.
  TestFolder folder;
  std::vector<std::string> log;
  Device device{{.folder = folder.path}};
  World world;
  Object& container = Object::Create("game");
  GameAround& around = container.Add<GameAround>();
  Component& view = Object::Create("view", &container).Add<Component>();

 private:
  Settings _settings = Settings::Current();
};
