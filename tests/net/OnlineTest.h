#pragma once

#include <chrono>

#include "core/GameEventDispatcher.h"
#include "core/Settings.h"
#include "core/UpperServices.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "net/NetworkedConnection.h"
#include "net/commands/ConnectionEvents.h"
#include "net/commands/SceneInfo.h"
#include "server/GameServer.h"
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
  void Transition(const SceneInfo& to, std::function<void()>) override { scene = to.Scene; }
  bool IsTransitioning() const override { return transitioning; }
  void RequestDatabases() override { ++databaseRequests; }
  bool DatabasesLoading() const override { return databasesLoading; }
  void ShowArticle(std::shared_ptr<ArticleBase> article, bool) override {
    popups.push_back(std::static_pointer_cast<Popup>(article));
  }

  std::string scene = "MainMenuMapScene";
  bool loading = false;
  bool transitioning = false;
  int databaseRequests = 0;
  bool databasesLoading = false;
  std::vector<std::shared_ptr<Popup>> popups;
};

/// A game on a fresh device, and a server of its own.
class OnlineTest : public testing::Test {
 protected:
  OnlineTest() {
    MainThread::Claim();
    SetLogSink([this](LogLevel, std::string_view line) { log.emplace_back(line); });
    device.assumedReachability = Reachability::LocalNetwork;
    StartServer();
    Listen<ConnectionStateChanged>(
        [this](const auto& event) { states.push_back(event.IsConnected); });
  }
  ~OnlineTest() override {
    // Tokens begin like this.
    EXPECT_EQ(Logged("eyJ"), 0) << "a secret is in the log";
    SetLogSink({});
    DateTime::SetClock({});
    Settings::Current() = _settings;
  }

  void StartServer() {
    const uint16_t port = server ? server->Port() : 0;
    server.reset();
    server = std::make_unique<server::GameServer>(
        server::GameServer::Options{.port = port, .state = folder.path / "players"});
    Settings::Current().DevServerUrl = server->Url();
  }
  void SignIn() { Await(device.identity->SignInAnonymously()); }

  template <class T>
  T& Service() {
    return *view.GetService<T>();
  }
  NetworkedConnection& Connection() { return Service<NetworkedConnection>(); }
  template <class E>
  void Listen(std::function<void(const E&)> listener) {
    Service<GameEventDispatcher>().AddListener<E>(std::move(listener), &view);
  }

  /// Plays in real time until something has happened. False: it doesn't.
  bool PlayUntil(const std::function<bool()>& happened) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point begin = Clock::now();
    for (Clock::time_point last = begin; last - begin < std::chrono::seconds(20);) {
      if (happened()) return true;
      const Clock::time_point now = Clock::now();
      world.Step(std::chrono::duration<double>(now - std::exchange(last, now)).count());
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
  }
  bool PlayUntilConnected() {
    return PlayUntil([this] { return Connection().IsConnected(); });
  }
  void Play(Seconds length) {
    const Seconds end = world.Time().realNow + length;
    PlayUntil([&] { return world.Time().realNow >= end; });
  }
  /// So long later. What comes over the net in the meantime is heard at the end.
  void Skip(Seconds length) {
    for (Seconds left = length; left > 0; left -= 0.25) world.Step(std::min(left, 0.25));
  }

  int Logged(std::string_view text) const {
    return int(std::count_if(log.begin(), log.end(), [&](const std::string& line) {
      return line.find(text) != std::string::npos;
    }));
  }
  /// What the server has received of this kind.
  std::vector<server::GameServer::Message> Received(std::string_view name) const {
    std::vector<server::GameServer::Message> found;
    for (const auto& each : server->received) {
      if (each.name == name) found.push_back(each);
    }
    return found;
  }

  TestFolder folder;
  std::vector<std::string> log;
  Device device{{.folder = folder.path}};
  World world;
  Object& container = Object::Create("game");
  GameAround& around = container.Add<GameAround>();
  Component& view = Object::Create("view", &container).Add<Component>();
  std::unique_ptr<server::GameServer> server;
  std::vector<bool> states;  // of the connection, as they were announced

 private:
  Settings _settings = Settings::Current();
};
