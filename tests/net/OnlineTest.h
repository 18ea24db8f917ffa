#pragma once

#include "engine/Background.h"
#include "net/NetworkedConnection.h"
#include "protocol/session/ConnectionEvents.h"
#include "server/GameServer.h"
#include "tests/core/GameTest.h"
#include "tests/harness/Clock.h"
#include "tests/net/GameAround.h"

/// Services without any scene, with a server of their own, on a clock that moves by frames. What
/// needs screens is tested with `harness::Game`.
class OnlineTest : public GameTest {
 protected:
  OnlineTest() {
    device.assumedReachability = Reachability::LocalNetwork;
    StartServer();
    Listen<ConnectionStateChanged>(
        [this](const auto& event) { states.push_back(event.IsConnected); });
  }

  void SignIn() { Await(device.identity->SignInAnonymously()); }
  void StartServer() {
    server.reset();
    server = std::make_unique<server::GameServer>(
        server::GameServer::Options{.state = folder.path / "players", .direct = true});
    Settings::Current().DevServerUrl = server->Url();
  }

  NetworkedConnection& Connection() { return Service<NetworkedConnection>(); }

  /// False: it doesn't happen within two minutes of the game.
  bool PlayUntil(const std::function<bool()>& happened) {
    constexpr Seconds kFrame = 1.0 / 60;
    for (Seconds left = 120; !happened(); left -= kFrame) {
      if (left <= 0) return false;
      clock.Advance(kFrame, server.get());
      world.Step(kFrame);
      Background::Finish();
    }
    return true;
  }
  bool PlayUntilConnected() {
    return PlayUntil([this] { return Connection().IsConnected(); });
  }
  void Play(Seconds length) {
    const Seconds end = world.Time().realNow + length;
    PlayUntil([&] { return world.Time().realNow >= end; });
  }
  /// This much later for the client, in long frames; the date and the server stand still.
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

  harness::Clock clock;
  GameAround& around = container.Add<GameAround>();
  std::unique_ptr<server::GameServer> server;
  std::vector<bool> states;  // of the connection, as they were announced
};
