/*
 * Measures what a component pays to look up the event dispatcher as a service, and what that
 * dispatcher pays to hand one event to ten listeners. The ears are children of the house, whose
 * dispatcher sends the ticks.
 */
#include <benchmark/benchmark.h>

#include "core/GameEventDispatcher.h"

namespace {
struct Tick {};

class Ear : public Component {
 public:
  void Enabled() override { Listen(&Ear::OnTick); }
  void OnTick(const Tick&) { ++heard; }
  int heard = 0;
};

void GetKnownService(benchmark::State& state) {
  World world;
  Component& view = Object::Create("view").Add<Ear>();
  for (auto _ : state) benchmark::DoNotOptimize(view.GetService<GameEventDispatcher>());
}
BENCHMARK(GetKnownService);

void DispatchToTenListeners(benchmark::State& state) {
  World world;
  Object& house = Object::Create("house");
  for (int i = 0; i < 10; ++i) Object::Create("ear", &house).Add<Ear>();
  GameEventDispatcher& bus = *house.Get<GameEventDispatcher>();
  for (auto _ : state) bus.Dispatch(Tick{});
}
BENCHMARK(DispatchToTenListeners);
}  // namespace
