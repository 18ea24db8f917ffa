#include "core/Logger.h"
#include "engine/Log.h"
#include "engine/device/DateTime.h"
#include "engine/scene/World.h"
#include "protocol/Command.h"
#include "protocol/session/Session.h"

TEST(Logger, LinesBeginWithTheTimeAndTheFrame) {
  World world;
  for (int i = 0; i < 7; ++i) world.Step(0.01);
  DateTime::SetClock([] {
    DateTime local = DateTime::From({2026, 12, 24, 9, 3, 4}, DateTime::Kind::Local);
    return (local + TimeSpan{50'000}).ToUtc();
  });
  std::string line;
  SetLogSink([&](LogLevel, std::string_view each) { line = each; });
  Logger::Log("[NET] Connecting...");
  SetLogSink({});
  DateTime::SetClock({});
  EXPECT_EQ(line, "[09:03:04:005][F(0007)] [NET] Connecting...");
}

TEST(Logger, LeavesOutSmallTalk) {
  EXPECT_FALSE(Logger::ShouldLog({}));
  EXPECT_FALSE(Logger::ShouldLog(HeartbeatRequest{}));
  EXPECT_TRUE(Logger::ShouldLog(SessionStartRequest{}));
}
