// From a match being found to the first frame of the versus picture at most 0.3 s may pass, and no
// frame on the way may take more than 33 ms of own work.
#include <benchmark/benchmark.h>

#include "net/presence/PresenceManager.h"
#include "tests/harness/Game.h"

namespace {
void MatchFoundToVersus(benchmark::State& state) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  Seconds longestFrame = 0;
  for (auto _ : state) {
    phone.Tap("Play");
    phone.See("CancelSearch");
    const Object& theirHalf = *phone.See("MyHalf").Root().FindByName("TheirHalf");
    const int foundBefore = game.Logged("MatchIdCommand");
    game.WaitFor("an opponent", [&] { return game.Logged("MatchIdCommand") > foundBefore; });

    // A frame lasts as long as its work, and at least until the next one is due.
    const auto frameLength = [&] {
      longestFrame = std::max(longestFrame, phone.FrameWork());
      return std::max(phone.FrameWork(), harness::Game::kFrame);
    };
    Seconds waited = frameLength();
    while (!theirHalf.IsActive() && waited < harness::kPatience) {
      game.Frame();
      waited += frameLength();
    }
    state.SetIterationTime(waited);

    phone.Service<PresenceManager>().ExitToMainMenu({.inSendMatchQuitCommand = true});
    phone.ArriveIn("MainMenuMapScene");
  }
  state.counters["longest_frame_ms"] = longestFrame * 1000;
}
BENCHMARK(MatchFoundToVersus)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);
}  // namespace
