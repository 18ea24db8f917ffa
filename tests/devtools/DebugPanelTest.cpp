/*
 * Drives the debug panel through scripted play and checks its effects in the device's files, the
 * panel's layout and the markers for new content. Bug reports end up in reports.log in the
 * device's folder, so most checks read that file after the script has run. A plain begin starts as
 * a player, and begin developer opens up the rest of the panel.
 */
#include <gmock/gmock.h>

#include "core/state/NewContent.h"
#include "engine/debug/DebugPanel.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Photographer.h"

namespace {
TEST(DebugPanel, APlayerHasOnlyTheBugReportAndSendsItOnce) {
  harness::Flow flow({});
  // Send is named twice in the last command, yet one report may result.
  flow.Play(R"(begin
panel "Send" "What went wrong?"
type "The shop is empty. 😮"
panel "Send" "Send")");
  const DebugPanel& panel = DebugPanel::Of(flow.GetPhone().GetWorld());
  EXPECT_FALSE(panel.PlaceOf("Options"));

  Device& device = flow.GetPhone().GetDevice();
  const std::string reports = ReadWholeFile(device.folder / "reports.log").value_or("");
  // These are raw strings, so \n stands for a backslash and an n: the log keeps a report of
  // several lines on one line.
  EXPECT_THAT(reports, testing::HasSubstr(
                           R"(Bug report: The shop is empty. 😮\nServer: RemoteProd\nMatch: Lobby)"
                           R"(\nUser: )" +
                           device.identity->CurrentUser()->id));
  // The first and the last occurrence are the same, so there is exactly one. That there is one at
  // all was checked above.
  EXPECT_EQ(reports.find("Bug report"), reports.rfind("Bug report"));

  // Once the panel is closed, taps must reach the game again.
  flow.Play("key back\ntap ShopTab\nreported screen_shop");
}

TEST(DebugPanel, TheReportsFieldKnowsTheKeyboardsShortcuts) {
  harness::Flow flow({});
  flow.Play("begin\npanel \"Send\" \"What went wrong?\"\ntype \"Twice. Not\"");
  // Three characters go, which turns "Twice. Not" into "Twice. " with its space.
  flow.Play("key backspace 3");  // held: in one frame after the other
  // With the command key these select everything, copy it, paste over the selection and paste once
  // more behind it: "Twice. " becomes "Twice. Twice. ".
  for (const char letter : {'A', 'C', 'V', 'V'}) {
    flow.GetPhone().Do(
        KeyPress{.key = KeyPress::Key::Letter, .character = letter, .command = true});
    flow.Play("wait 0.1");
  }
  flow.Play("key back\npanel \"Send\"");  // which ends typing, and no more
  EXPECT_THAT(ReadWholeFile(flow.GetPhone().GetDevice().folder / "reports.log").value_or(""),
              testing::HasSubstr("Bug report: Twice. Twice. "));
}

TEST(DebugPanel, AReportFromTheMatchTakesAScreenshotAlong) {
  harness::Flow flow({.size = {270, 540}});
  flow.Play("begin\nmatch from hand Spike\ntap PauseButton\ntap ReportBug\nwait 0.2");
  // Without a renderer there is no screenshot to look for, so the test is skipped and doesn't
  // fail.
  if (flow.GetGame().GetPhotographer().Shoot().bytes.empty()) GTEST_SKIP() << "nothing can draw";
  flow.Play("panel \"What went wrong?\"\ntype \"Spike is late.\"\npanel \"Send\"");

  const std::filesystem::path folder = flow.GetPhone().GetDevice().folder;
  const std::filesystem::path file = *std::filesystem::directory_iterator(folder / "screenshots");
  // A PNG file begins with the byte 0x89 and these three letters, so this shows that a picture was
  // written and not just an empty file.
  EXPECT_THAT(ReadWholeFile(file).value_or(""), testing::StartsWith("\x89PNG"));
  EXPECT_THAT(ReadWholeFile(folder / "reports.log").value_or(""),
              testing::HasSubstr("Screenshot: " + file.string()));
}

TEST(DebugPanel, KeepsClearOfTheNotchAndGrowsWithTheWindow) {
  harness::Flow flow({.size = {540, 960}, .insets = {60, 34}});
  flow.Play("begin developer\npanel");
  const DebugPanel& panel = DebugPanel::Of(flow.GetPhone().GetWorld());
  // The gap between the notch, which takes the upper 60, and the button.
  const float belowNotch = panel.PlaceOf("Options")->y - 60;
  EXPECT_GT(belowNotch, 0);
  flow.Play("resize 1080x1920");
  // The window has doubled, and so has the gap. The inset isn't part of the new position: a button
  // at 80, 20 below the notch, would now be at 40, give or take 2.
  EXPECT_NEAR(panel.PlaceOf("Options")->y, 2 * belowNotch, 2);
}

TEST(DebugPanel, ClearingNotificationsLeavesTheJourneysOwn) {
  using enum eNewContentType;
  harness::Flow flow({});
  flow.Play("begin developer");
  auto& markers = flow.GetPhone().Service<NewContentPlayerPreference>();
  const auto cleared = {Cosmetic, Professional, CardLevel, Card, JourneyLocation};
  const auto kept = {JourneyNodeCompleted, LocationResearchPack};
  for (const auto& types : {cleared, kept}) {
    // Each type gets a record first, so a marker that is missing later was removed by the button.
    for (const eNewContentType type : types) markers.AddRecords({type, 2});
  }
  flow.Play(R"(panel "Clear Notifications")");
  for (const eNewContentType type : cleared) EXPECT_FALSE(markers.HasAny(type)) << int(type);
  for (const eNewContentType type : kept) EXPECT_TRUE(markers.HasAny(type)) << int(type);
}
}  // namespace
