#pragma once

#include "core/scenes/ScreenManager.h"
#include "data/DatabaseLoader.h"
#include "progression/rewards/RewardScreens.h"
#include "server/Balances.h"
#include "tests/net/OnlineTest.h"

// Stand-ins until these screens are there.

class ScreenRewardsCollected : public Component, public IRewardsCollected {
 public:
  void Present(std::vector<Reward> rewards, bool, bool, std::function<void()>) override {
    for (const Reward& reward : rewards) {
      shown.push_back(fmt::format("{} {}", reward.Amount, reward.Type));
    }
    ++presentations;
  }
  std::vector<std::string> shown;
  int presentations = 0;

  BOOST_DESCRIBE_CLASS(ScreenRewardsCollected, (Component), (), (), ())
};

/// A player in the menu, with all that the services know about him.
class ProgressTest : public OnlineTest {
 protected:
  ProgressTest() {
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
    auto& loader = Service<DatabaseLoader>();
    loader.RequestDatabases();
    EXPECT_TRUE(PlayUntil([&] { return !loader.DatabasesLoading(); }));
    server->received.clear();
  }
  template <class S>
  S& Show() {
    S& screen = Object::Create("screen", &container).Add<S>();
    Service<ScreenManager>().Register(screen);
    return screen;
  }
  server::Player& OnServer() { return *server->LatestPlayer(); }
  int Balance(Currency currency) { return server::Balance(OnServer(), currency); }
  /// That the server has been asked for this so often, and no more.
  bool Asks(const char* request, size_t times = 1) {
    return PlayUntil([&] { return Received(request).size() >= times; }) &&
           Received(request).size() == times;
  }

  ScreenRewardsCollected& rewards = Show<ScreenRewardsCollected>();
};
