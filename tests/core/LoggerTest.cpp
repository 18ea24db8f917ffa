/*
 * Checks the stamp in front of log lines and which messages are left out of the log.
 */
#include "core/Logger.h"
#include "engine/Log.h"
#include "engine/device/DateTime.h"
#include "engine/scene/World.h"
#include "protocol/Command.h"
#include "protocol/session/Session.h"

TEST(Logger, LinesBeginWithTheTimeAndTheFrame) {
  World world;
  for (int i = 0; i < 7; ++i) world.Step(0.01);
  // The clock is set in local time, so the result is the same in every time zone. 50,000 ticks of
  // 100 ns are the 005 milliseconds.
  DateTime::SetClock([] {
    DateTime local = DateTime::From({2026, 12, 24, 9, 3, 4}, DateTime::Kind::Local);
    return (local + TimeSpan{50'000}).ToUtc();
  });
  MainThread::Claim();
  Logger::StampLines();
  testing::internal::CaptureStderr();
  LogInfo("[NET] Connecting...");
  const std::string line = testing::internal::GetCapturedStderr();
  // Sink and clock are global and must be put back for later tests.
  SetLogSink({});
  DateTime::SetClock({});
  EXPECT_EQ(line, "[09:03:04:005][F(0007)] [NET] Connecting...\n");
}

TEST(Logger, LeavesOutSmallTalk) {
  EXPECT_FALSE(Logger::ShouldLog({}));
  EXPECT_FALSE(Logger::ShouldLog(HeartbeatRequest{}));
  EXPECT_TRUE(Logger::ShouldLog(SessionStartRequest{}));
}
