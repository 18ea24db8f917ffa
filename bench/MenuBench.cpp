// The dashboard at rest may cost 0.5 ms of own work a frame, with the other four pages beside it.
#include <benchmark/benchmark.h>

#include "tests/harness/Game.h"

namespace {
void DashboardAtRest(benchmark::State& state) {
  harness::Game game;
  game.Begin().See("Play");
  game.Play(3);
  for (auto _ : state) game.Frame();
}
BENCHMARK(DashboardAtRest)->Unit(benchmark::kMillisecond);
}  // namespace
