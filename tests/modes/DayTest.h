#pragma once

#include "server/Days.h"
#include "tests/progression/ProgressTest.h"

/// A player who lives through days of the test's choice: next Monday's noon is the first.
class DayTest : public ProgressTest {
 protected:
  DayTest() {
    DateTime::SetClock([this] { return now; });
  }
  /// Does it, and waits until the event has told of the answer.
  template <class E>
  void Hear(const std::function<void()>& action) {
    auto& bus = Service<GameEventDispatcher>();
    bool isHeard = false;
    const auto listener = bus.AddListener<E>([&](const E&) { isHeard = true; }, &view);
    action();
    EXPECT_TRUE(PlayUntil([&] { return isHeard; }));
    bus.RemoveListener(listener);
  }

  DateTime now = {(server::Today() / 7 + 1) * server::kWeek.ticks + TimeSpan::FromHours(12).ticks,
                  DateTime::Kind::Utc};
};
