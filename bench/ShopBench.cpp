// The shop's first picture may come 100 ms after the tap; scrolling it may cost 4 ms of own work a
// frame.
#include <benchmark/benchmark.h>

#include "engine/ui/controls/ScrollView.h"
#include "tests/harness/Game.h"

namespace {
/// From the lifting of the finger to the end of the first frame that has the shop in it.
void ShopFirstPicture(benchmark::State& state) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  for (auto _ : state) {
    state.PauseTiming();
    phone.Tap("HomeTab");
    game.Play(1);
    phone.Press(phone.Reach("ShopTab"));
    state.ResumeTiming();
    phone.Release();
    game.WaitFor("the shop", [&] { return phone.Sees("ShopScroll"); });
  }
}
BENCHMARK(ShopFirstPicture)->Unit(benchmark::kMillisecond)->Iterations(5);

void ShopScrolling(benchmark::State& state) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  phone.Tap("ShopTab");
  game.Play(1);
  ScrollView& page = *phone.See("ShopScroll").Get<ScrollView>();
  int frame = 0;
  for (auto _ : state) {
    page.SetNormalizedPosition({0, float(std::abs(frame++ % 400 - 200)) / 200});
    game.Frame();
  }
}
BENCHMARK(ShopScrolling)->Unit(benchmark::kMillisecond);
}  // namespace
