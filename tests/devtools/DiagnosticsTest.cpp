/*
 * Checks the two on-screen meters, for frames per second and for network traffic, by playing
 * frames of chosen lengths and reading the labels. Text and colour are compared together as one
 * string. The traffic comes from a static counter that the tests set themselves, so no connection
 * is needed.
 */
#include "devtools/diagnostics/FPSCounter.h"
#include "devtools/diagnostics/NetMonitor.h"
#include "engine/ui/Text.h"
#include "net/NetworkedConnection.h"
#include "tests/ui/ScreenTest.h"

namespace {
class DiagnosticsTest : public ScreenTest {
 protected:
  DiagnosticsTest() {
    for (const char* key : {"Diagnostics/FPSCounter", "Diagnostics/NetMonitor"}) {
      // The handles stay in the fixture, which keeps the templates loaded for the meters that the
      // tests create.
      loads.push_back(Assets::Load<TemplateFile>(key));
      EXPECT_TRUE(PlayUntil([this] { return loads.back().Done(); }));
    }
  }
  // The counter is static and would carry its value over into the next test.
  ~DiagnosticsTest() override { NetworkedConnection::DownNetTrafficSizeBytes = 0; }

  std::string Shown(const char* label) {
    auto* text = world.FindByName(label)->Get<Text>();
    const Color color = text->GetColor();
    // Yields the text and a letter for each lit channel, such as "64 rgb" for white and "16 r" for
    // red. Blue has to exceed 0.5, so a slight tint isn't counted.
    return fmt::format("{} {}{}{}", text->GetText(), color.r > 0 ? "r" : "", color.g > 0 ? "g" : "",
                       color.b > 0.5 ? "b" : "");
  }

  std::vector<AssetHandle<TemplateFile>> loads;
};

TEST_F(DiagnosticsTest, FramesAreCountedAndColoured) {
  FPSCounter::Create(true);
  FPSCounter::Create(false);
  Object& labels = *world.FindByName("Labels");
  EXPECT_TRUE(labels.IsActive()) << "there is one already";
  FPSCounter::Instance()->ToggleVisible();
  EXPECT_FALSE(labels.IsActive());

  const auto play = [this](int frames, Seconds delta) {
    for (int i = 0; i < frames; ++i) Frame(delta);
  };
  // 70 frames of 1/64 are a little over one second, and 40 of 1/16 are 2.5 seconds. Both fractions
  // are exact in binary, so the numbers shown are too.
  play(70, 1 / 64.0);
  EXPECT_EQ(Shown("Cur"), "64 rgb");
  play(40, 1 / 16.0);
  EXPECT_EQ(Shown("Cur"), "16 r");
  EXPECT_EQ(Shown("Max"), "16 r");
  Frame(0);  // two frames at the same time
  play(20, 1 / 16.0);
  // The bands run from 20 to 39 and from 40 to 59, and 19 already belongs to a lower one.
  EXPECT_EQ(FPSCounter::GetColorForFPS(20), FPSCounter::GetColorForFPS(39));
  EXPECT_EQ(FPSCounter::GetColorForFPS(40), FPSCounter::GetColorForFPS(59));
  EXPECT_FALSE(FPSCounter::GetColorForFPS(20) == FPSCounter::GetColorForFPS(19));
}

TEST_F(DiagnosticsTest, TheNetworkIsShownOnceASecond) {
  NetMonitor::Create(true);
  // Kilobytes are cut off and not rounded, so 1999 gives 1. 3e9 doesn't fit an int and is held at
  // 2147483647, which gives 2147483.
  const struct {
    float bytes;
    const char* shown;
  } cases[] = {{1999, "1kB rgb"}, {3e9f, "2147483kB rgb"}};
  for (const auto& [bytes, shown] : cases) {
    NetworkedConnection::DownNetTrafficSizeBytes = bytes;
    // Two frames make 1.2 seconds, enough for the label to be refreshed.
    Frame(0.6);
    Frame(0.6);
    EXPECT_EQ(Shown("Bytes"), shown);
  }
  // 250 and 100 are the last values of their bands.
  EXPECT_FALSE(NetMonitor::GetColorForMs(250) == NetMonitor::GetColorForMs(251));
  EXPECT_FALSE(NetMonitor::GetColorForMs(100) == NetMonitor::GetColorForMs(101));
}
}  // namespace
