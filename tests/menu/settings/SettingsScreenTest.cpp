/*
 * Taps through the settings screen on a simulated phone and checks what that does to the services
 * and the device: four switches that must survive a restart, and two buttons that lead out of the
 * screen.
 */
#include <gtest/gtest.h>

#include "core/audio/AudioManagerService.h"
#include "core/settings/Settings.h"
#include "engine/debug/DebugPanel.h"
#include "engine/device/Device.h"
#include "tests/harness/Game.h"

namespace {
TEST(SettingsScreen, EachSwitchHoldsAtOnceAndAfterARestart) {
  const std::string switches[] = {"Music", "Sound", "Dialogue", "Performance"};
  harness::Game game;
  harness::Phone& phone = game.Begin();
  const auto holds = [&] {
    const auto& audio = phone.Service<AudioManagerService>();
    const DisplaySettings& display = phone.GetDevice().display;
    // Keeps the order of `switches`, because the loop flips expected[i] after tapping the i-th
    // name. The fourth value needs 60 frames and vertical sync together.
    return std::vector{audio.IsMusicEnabled(), audio.IsSFXEnabled(), audio.IsVOEnabled(),
                       display.frameRate == 60 && display.verticalSync};
  };
  std::vector expected{true, true, true, false};
  phone.Tap("Settings");
  for (size_t i = 0; i < expected.size(); ++i) {
    phone.Tap(switches[i] + " > Toggle");
    expected[i].flip();
    EXPECT_EQ(holds(), expected) << switches[i];
  }
  phone.Quit();
  phone.Start();
  phone.Arrive();
  EXPECT_EQ(holds(), expected);
}

TEST(SettingsScreen, LeadsToTheCommunityAndToTheBugReport) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  std::string opened;
  // Keeps the address and reports success just when it isn't empty.
  phone.GetDevice().browser = [&](const std::string& address) {
    return !(opened = address).empty();
  };
  phone.Tap("Settings");
  phone.Tap("ButtonJoinCommunity");
  EXPECT_EQ(opened, Settings::Current().CommunityUrl);
  EXPECT_EQ(game.Logged("tapped_join_community"), 1);
  phone.Tap("ButtonReportABug");
  phone.DontSee("GeneralTab");
  EXPECT_TRUE(DebugPanel::Of(phone.GetWorld()).IsOpen());
}
}  // namespace
