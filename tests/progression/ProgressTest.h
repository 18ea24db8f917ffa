#pragma once

#include "cards/rewards/RewardWidget.h"
#include "core/assets/AssetLoader.h"
#include "core/scenes/ScreenManager.h"
#include "data/DatabaseLoader.h"
#include "engine/draw/text/Font.h"
#include "engine/draw/text/Look.h"
#include "engine/ui/UiRoot.h"
#include "progression/rewards/ScreenRewardsCollected.h"
#include "server/Balances.h"
#include "tests/net/OnlineTest.h"

/// A player in the menu, with all that the services know about him.
class ProgressTest : public OnlineTest {
 protected:
  ProgressTest() {
    LoadLook("build/content/Look.jsonc");
    LoadFonts("build/content/fonts");
    AssetLoader::BuiltInContent = "build/content";
    Object::Create("Scene", &container).Add<UiRoot>();
    // Loaded ahead, so that it shows rewards within the call that gives them.
    Service<ScreenManager>().Get<ScreenRewardsCollected>([this](auto& it) { _collected = it; });
    EXPECT_TRUE(PlayUntil([this] { return bool(_collected); }));

    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
    auto& loader = Service<DatabaseLoader>();
    loader.RequestDatabases();
    EXPECT_TRUE(PlayUntil([&] { return !loader.DatabasesLoading(); }));
    server->received.clear();
  }
  ~ProgressTest() override { Assets::Close(); }

  /// The rewards that the player was shown last: "100 Tavos".
  std::vector<std::string> Collected() const {
    std::vector<std::string> shown;
    for (const RewardWidget* tile : _collected->GetObject().FindAll<RewardWidget>()) {
      shown.push_back(fmt::format("{} {}", tile->GetReward().Amount, tile->GetReward().Type));
    }
    return shown;
  }
  template <class S>
  S& Show() {
    S& screen = Object::Create("screen", &container).Add<S>();
    Service<ScreenManager>().Register(screen);
    return screen;
  }
  server::Player& OnServer() { return *server->LatestPlayer(); }
  int Balance(Currency currency) { return server::Balance(OnServer(), currency); }
  /// That the server has been asked for this so many times, and no more.
  bool Asks(const char* request, size_t times = 1) {
    return PlayUntil([&] { return Received(request).size() >= times; }) &&
           Received(request).size() == times;
  }

 private:
  Ref<ScreenRewardsCollected> _collected;
};
