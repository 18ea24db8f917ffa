#pragma once

#include <chrono>

#include "net/NetworkedConnection.h"
#include "protocol/session/ConnectionEvents.h"
#include "server/GameServer.h"
#include "tests/core/GameTest.h"
#include "tests/net/GameAround.h"

/// A game with a server of its own.
class OnlineTest : public GameTest {
 protected:
  OnlineTest() {
    device.assumedReachability = Reachability::LocalNetwork;
    StartServer();
    Listen<ConnectionStateChanged>(
        [this](const auto& event) { states.push_back(event.IsConnected); });
  }

  ~OnlineTest() override { DateTime::SetClock({}); }

  void SignIn() { Await(device.identity->SignInAnonymously()); }
  void StartServer() {
    const uint16_t port = server ? server->Port() : 0;
    server.reset();
    server = std::make_unique<server::GameServer>(
        server::GameServer::Options{.port = port, .state = folder.path / "players"});
    Settings::Current().DevServerUrl = server->Url();
  }

  NetworkedConnection& Connection() { return Service<NetworkedConnection>(); }

  /// Plays in real time until something has happened. False: it doesn't.
  bool PlayUntil(const std::function<bool()>& happened) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point begin = Clock::now();
    for (Clock::time_point last = begin; last - begin < patience;) {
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

  /// What the server has received of this kind.
  std::vector<server::GameServer::Message> Received(std::string_view name) const {
    std::vector<server::GameServer::Message> found;
    for (const auto& each : server->received) {
      if (each.name == name) found.push_back(each);
    }
    return found;
  }

  template <class E>
  void Listen(std::function<void(const E&)> listener) {
    Service<GameEventDispatcher>().AddListener<E>(std::move(listener), &view);
  }

  GameAround& around = container.Add<GameAround>();
  std::unique_ptr<server::GameServer> server;
  std::vector<bool> states;  // of the connection, as they were announced
};
