// The Byte Zone's first picture may come 200 ms after the tap; paging and pulling may cost 4 ms of
// own work a frame.
#include <benchmark/benchmark.h>

#include "engine/scene/Object.h"
#include "engine/ui/controls/PageScrollView.h"
#include "tests/harness/Game.h"

namespace {
/// `work_ms` is what the client computes until then; the rest is the loading screen's way in and
/// out.
void ByteZoneFirstPicture(benchmark::State& state) {
  Seconds work = 0;
  for (auto _ : state) {
    harness::Game game;
    harness::Phone& phone = game.Begin();
    phone.Press(phone.Reach("ByteZone"));
    Seconds waited = 0;
    work = 0;
    game.Watch([&] {
      work += phone.FrameWork();
      waited += std::max(phone.FrameWork(), harness::Game::kFrame);
      return true;
    });
    phone.Release();
    phone.See("Polite Pete");
    state.SetIterationTime(waited);
  }
  state.counters["work_ms"] = work * 1000;
}
BENCHMARK(ByteZoneFirstPicture)->Unit(benchmark::kMillisecond)->Iterations(3)->UseManualTime();

void ByteZonePaging(benchmark::State& state) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  phone.Tap("ByteZone");
  PageScrollView& pages = *phone.See("MachineCarousel").Get<PageScrollView>();
  game.Play(1);
  int frame = 0;
  for (auto _ : state) {
    if (frame++ % 8 == 0) pages.GoToPage((pages.CurrentPage() + 1) % pages.PageCount());
    game.Frame();
    state.SetIterationTime(phone.FrameWork());
  }
}
BENCHMARK(ByteZonePaging)->Unit(benchmark::kMillisecond)->Iterations(300)->UseManualTime();

/// From the tap until the prizes drop.
void ByteZonePulling(benchmark::State& state) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  phone.Tap("ByteZone");
  phone.Tap("Pull");
  for (auto _ : state) {
    game.Frame();
    state.SetIterationTime(phone.FrameWork());
  }
}
BENCHMARK(ByteZonePulling)->Unit(benchmark::kMillisecond)->Iterations(180)->UseManualTime();
}  // namespace
