#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>

#include "engine/draw/Renderer.h"
#include "engine/scene/World.h"
#include "engine/ui/Painter.h"
#include "net/presence/PresenceManager.h"
#include "tests/harness/Board.h"

namespace {
constexpr const char* kFirstMorning =
    "coins 1; their coins 1; hand Spike, Fil, Overheater; superpowers 221, 222;"
    "deck Volt, DC, Fern, Rude Poke, Monday, Hop It, Black Hal, Momo, Lift Kev;"
    "their hand Skint, Duke, Bloom Kitten; their superpowers 226, 210;"
    "their deck Ratababy, Count Down, Hedge Reg, Buttery Paws, Popup, DJ Bump, Noggin, Zapper";

void PlayToTheResults(harness::Board& board) {
  while (board.AwaitTurn()) board.Play(board.GoodMove());
}

/// The main thread's work in each frame of a whole match, with all but the driver's share of the
/// drawing. At most 1.5 ms in the median, 16 ms at worst, and 40 draw runs.
void BoardWholeMatch(benchmark::State& state) {
  for (auto _ : state) {
    const auto renderer = Renderer::CreateNull();
    harness::Game game({.size = {1080, 2160}});
    harness::Phone& phone = game.Begin();
    Painter::Of(phone.GetWorld()).Attach(renderer.get());
    harness::Board board(game, phone);
    board.From(kFirstMorning);

    std::vector<double> work;
    int runs = 0;
    game.Watch([&] {
      work.push_back(phone.FrameWork() * 1000);
      runs = std::max(runs, renderer->Stats().runs);
      return true;
    });
    PlayToTheResults(board);

    std::ranges::sort(work);
    state.counters["frames"] = double(work.size());
    state.counters["median_ms"] = work[work.size() / 2];
    state.counters["worst_ms"] = work.back();
    state.counters["most_runs"] = runs;
  }
}
BENCHMARK(BoardWholeMatch)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();

/// What ten matches leave behind in the menu beyond what one does. The memory includes the
/// server's.
void BoardTenMatches(benchmark::State& state) {
  for (auto _ : state) {
    harness::Game game;
    harness::Phone& phone = game.Begin();
    harness::Board board(game, phone);
    std::vector<std::pair<double, double>> left;
    for (int match = 0; match < 10; ++match) {
      board.From(kFirstMorning);
      PlayToTheResults(board);
      phone.Service<PresenceManager>().ExitToMainMenu({});
      phone.See("HomeTab");
      game.Play(5);
      game.ForgetLog();
      double objects = 0;
      for (const Object* root : phone.GetWorld().Roots()) {
        root->Walk(Search::All, [&](const Object&) { return ++objects, false; });
      }
      left.emplace_back(objects, double(mallinfo2().uordblks) / 1024);
    }
    state.counters["more_objects"] = left.back().first - left.front().first;
    state.counters["more_kB"] = left.back().second - left.front().second;
    // Caches fill in the first matches; a leak goes on.
    state.counters["more_kB_in_last_5"] = left.back().second - left[4].second;
  }
}
BENCHMARK(BoardTenMatches)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();
}  // namespace
