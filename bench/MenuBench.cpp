// The dashboard at rest may cost 0.5 ms of own work a frame, with the other four pages beside it.
// A list of 500 friends opens within 150 ms.
#include <benchmark/benchmark.h>

#include "core/scenes/ScreenManager.h"
#include "menu/social/ScreenContactsList.h"
#include "tests/harness/Friends.h"
#include "tests/harness/Game.h"

namespace {
void DashboardAtRest(benchmark::State& state) {
  harness::Game game;
  game.Begin().See("Play");
  game.Play(3);
  for (auto _ : state) game.Frame();
}
BENCHMARK(DashboardAtRest)->Unit(benchmark::kMillisecond);

/// From the tap to the end of the fade, with the server's answer and its JSON.
void FiveHundredFriendsOpen(benchmark::State& state) {
  harness::Game game;
  harness::MakeFriends(game.InHand(), 500);
  harness::Phone& phone = game.Begin();
  for (auto _ : state) {
    phone.Service<ScreenManager>().Get<ScreenContactsList>(&ScreenContactsList::Open);
    game.Play(0.3);
    state.PauseTiming();
    phone.See("Friend 001");
    phone.Tap("ScreenContactsList > Close");
    game.Play(0.5);
    state.ResumeTiming();
  }
}
BENCHMARK(FiveHundredFriendsOpen)->Unit(benchmark::kMillisecond)->Iterations(10);
}  // namespace
