#pragma once

#include "net/NetworkedConnection.h"
#include "tests/core/GameTest.h"
#include "tests/net/GameAround.h"

/// A game that receives from its server what the test says, without a connection.
class OfflineTest : public GameTest {
 protected:
  OfflineTest() { Service<NetworkedConnection>().Debug_CloseSocketAndDisable(); }

  template <class E>
  void Listen(std::function<void(const E&)> listener) {
    Service<GameEventDispatcher>().AddListener<E>(std::move(listener), &view);
  }

  GameAround& around = container.Add<GameAround>();
};
