/*
 * Walks through several screens on a small phone and leaves each by its own cross, the last of
 * which must really close its screen.
 */
#include <gtest/gtest.h>

#include "tests/harness/Flow.h"

namespace {
TEST(RaisedCountersTest, LeaveTheCrossFreeOnShortPhones) {
  harness::Flow flow({.size = {540, 960}, .insets = {60, 34}, .name = "raised counters"});
  flow.Play(R"(
begin
tap EventsTab
scroll EventsScroll up to "No Second Chance"
tap "No Second Chance"
tap PVPChallengeScreen > Close
tap ShopTab
tap banner1
tap CosmeticPackPayload > Close
tap featured
tap CosmeticPackPayload > Close
tap Counters > Plus
tap DivudaExchangePayload > Close
don't see DivudaExchangePayload
)");
  flow.End();
}
}  // namespace
