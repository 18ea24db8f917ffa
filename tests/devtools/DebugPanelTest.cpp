#include <gmock/gmock.h>

#include "core/state/NewContent.h"
#include "engine/debug/DebugPanel.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "tests/harness/Flow.h"

namespace {
TEST(DebugPanel, APlayerHasOnlyTheBugReportAndSendsItOnce) {
  harness::Flow flow({});
  flow.Play(R"(begin
panel "Send" "What went wrong?"
type "The shop is empty."
panel "Send" "Send")");
  const DebugPanel& panel = DebugPanel::Of(flow.GetPhone().GetWorld());
  EXPECT_FALSE(panel.PlaceOf("Options"));

  Device& device = flow.GetPhone().GetDevice();
  const std::string reports = ReadWholeFile(device.folder / "reports.log").value_or("");
  EXPECT_THAT(reports, testing::HasSubstr(
                           R"(Bug report: The shop is empty.\nServer: RemoteProd\nMatch: Lobby)"
                           R"(\nUser: )" +
                           device.identity->CurrentUser()->id));
  EXPECT_EQ(reports.find("Bug report"), reports.rfind("Bug report"));

  flow.Play("key back\ntap ShopTab\nreported screen_shop");
}

TEST(DebugPanel, ClearingNotificationsLeavesTheJourneysOwn) {
  using enum eNewContentType;
  harness::Flow flow({});
  flow.Play("begin developer");
  auto& markers = flow.GetPhone().Service<NewContentPlayerPreference>();
  const auto cleared = {Cosmetic, Professional, CardLevel, Card, JourneyLocation};
  const auto kept = {JourneyNodeCompleted, LocationResearchPack};
  for (const auto& types : {cleared, kept}) {
    for (const eNewContentType type : types) markers.AddRecords({type, 2});
  }
  flow.Play(R"(panel "Clear Notifications")");
  for (const eNewContentType type : cleared) EXPECT_FALSE(markers.HasAny(type)) << int(type);
  for (const eNewContentType type : kept) EXPECT_TRUE(markers.HasAny(type)) << int(type);
}
}  // namespace
