// From LEAVE to a dashboard that answers may take 0.5 s, and no frame's own work on the way 33 ms.
#include <benchmark/benchmark.h>

#include "tests/harness/Board.h"
#include "tests/harness/Sight.h"

namespace {
void LeaveToTheDashboard(benchmark::State& state) {
  Seconds longestFrame = 0;
  int frames = 0;
  for (auto _ : state) {
    harness::Game game;
    harness::Phone& phone = game.Begin();
    harness::Board board(game, phone);
    board.From("score 19; L1 Volt; rolls 40 40 40 40");
    phone.Tap("EndTurn");
    phone.See("Leave", 60);
    phone.Press(phone.Reach("Leave"));

    // A frame lasts as long as the screen waits for it, or longer when its work does.
    Seconds waited = 0;
    frames = 0;
    game.Watch([&] {
      longestFrame = std::max(longestFrame, phone.FrameWork());
      waited += std::max(phone.FrameWork(), harness::Game::kFrame);
      ++frames;
      return true;
    });
    phone.Release();
    game.WaitFor("the dashboard",
                 [&] { return harness::Sight(phone.GetWorld()).Reach("Play").pixel.has_value(); });
    state.SetIterationTime(waited);
  }
  state.counters["frames"] = frames;
  state.counters["longest_frame_ms"] = longestFrame * 1000;
}
BENCHMARK(LeaveToTheDashboard)->Unit(benchmark::kMillisecond)->Iterations(3)->UseManualTime();
}  // namespace
