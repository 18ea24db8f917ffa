#pragma once

#include "tests/net/TestGame.h"

/// A game that has received something from its server, and has no connection now.
class OfflineTest : public TestGame {
 protected:
  OfflineTest() { Service<NetworkedConnection>().Debug_CloseSocketAndDisable(); }

  void Step(Seconds length) { world.Step(length); }
};
