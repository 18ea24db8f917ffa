/*
 * Puts the date and the uptime under a test's control while one object lives, and turns advanced
 * time into server ticks.
 */
#include "tests/harness/Clock.h"

#include "engine/device/Uptime.h"
#include "server/GameServer.h"

namespace harness {

Clock::Clock() : _now(DateTime::From({2027, 3, 3, 12}).ticks) {
  DateTime::SetClock([this] { return DateTime{_now, DateTime::Kind::Utc}; });
  SetUptime(0);
}

Clock::~Clock() {
  DateTime::SetClock({});
  SetUptime({});
}

void Clock::Advance(Seconds length, server::GameServer* server) {
  Skip(TimeSpan::FromSeconds(length));
  SetUptime(Uptime() + length);
  const Seconds tick = std::chrono::duration<double>(server::Listener::kTick).count();
  // What is less than a tick is carried over: with ticks of 0.1, three frames of 0.04 give one
  // tick and leave 0.02.
  for (_sinceTick += length; _sinceTick >= tick; _sinceTick -= tick) {
    if (server) server->Tick();
  }
}

}  // namespace harness
