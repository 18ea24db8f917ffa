// From LEAVE to a dashboard that answers may take 0.5 s, and no frame's own work on the way 33 ms.
#include <benchmark/benchmark.h>

#include "tests/harness/Board.h"
#include "tests/harness/Sight.h"
#include "ui/loading/LoadingScreen.h"

namespace {
/// As in `Client::Run`: four steps for each of 60 pictures a second.
constexpr Seconds kStepWhileLoading = 1.0 / 240;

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

    Seconds waited = 0;
    frames = 0;
    const auto count = [&](Seconds length) {
      longestFrame = std::max(longestFrame, phone.FrameWork());
      // A frame lasts as long as the client waits for it, or longer when its work does.
      waited += std::max(phone.FrameWork(), length);
      ++frames;
    };
    phone.Release();
    count(harness::Game::kFrame);
    while (!harness::Sight(phone.GetWorld()).Reach("Play").pixel) {
      if (waited > harness::kPatience) game.Fail("the dashboard doesn't answer");
      const Seconds length = LoadingScreen::IsActive() ? kStepWhileLoading : harness::Game::kFrame;
      game.Frame(length);
      count(length);
    }
    state.SetIterationTime(waited);
  }
  state.counters["frames"] = frames;
  state.counters["longest_frame_ms"] = longestFrame * 1000;
}
BENCHMARK(LeaveToTheDashboard)->Unit(benchmark::kMillisecond)->Iterations(3)->UseManualTime();
}  // namespace
