#include <benchmark/benchmark.h>

#include "tests/harness/Game.h"

namespace {
/// What every flow pays: a new server, a new client, and the way from its first frame to the
/// dashboard.
void FlowToTheDashboard(benchmark::State& state) {
  for (auto _ : state) {
    harness::Game game;
    game.Begin().See("HomeTab");
  }
}
BENCHMARK(FlowToTheDashboard)->Unit(benchmark::kMillisecond)->Iterations(3)->UseRealTime();
}  // namespace
