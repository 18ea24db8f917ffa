#pragma once

#include "server/Days.h"
#include "tests/progression/ProgressTest.h"

/// A player who lives through days of the test's choice: next Monday's noon is the first.
class DayTest : public ProgressTest {
 protected:
  DayTest() {
    DateTime::SetClock([this] { return now; });
  }
  /// The service asks anew, and has told with its event that the answer is there.
  template <class E>
  void Read(DatabaseService& service) {
    auto& bus = Service<GameEventDispatcher>();
    bool isRead = false;
    const auto listener = bus.AddListener<E>([&](const E&) { isRead = true; }, &view);
    service.Request();
    EXPECT_TRUE(PlayUntil([&] { return isRead; }));
    bus.RemoveListener(listener);
  }

  DateTime now = {(server::Today() / 7 + 1) * server::kWeek.ticks + TimeSpan::FromHours(12).ticks,
                  DateTime::Kind::Utc};
};
