// From LEAVE to a dashboard that answers may take 0.3 s, and no frame's own work on the way 33 ms.
#include <benchmark/benchmark.h>

#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointers.h"
#include "tests/harness/Board.h"
#include "tests/harness/Photographer.h"
#include "tests/harness/Sight.h"
#include "ui/loading/LoadingScreen.h"

namespace {
/// As in `Client::Run`: a millisecond's pause after each step, and 60 pictures a second.
constexpr Seconds kPauseWhileLoading = 0.0011, kPictureWhileLoading = 1.0 / 60;

/// PLAY stands there, and nothing lies over it. That no tap counts before the player can have seen
/// what he taps is his time, not the game's.
bool IsDashboardThere(harness::Phone& phone) {
  World& world = phone.GetWorld();
  const harness::Sight sight(world);
  const std::vector<Object*> found = sight.Find("Play");
  if (found.empty()) return false;
  const Object& play = *found.front();
  const auto there = Pointers::Of(world).ObjectsAt(world, sight.BoxOf(play).Center());
  return !there.empty() && there.front()->IsBelow(play) && play.Get<Control>()->Responds();
}

/// Undrawn, it counts what the game's own thread computes, which other programs hardly change.
/// Drawn, it goes by the clock, with decoding and the graphics driver; unlike the client, each
/// frame waits for the pictures that it has asked for.
void LeaveToTheDashboard(benchmark::State& state) {
  using Clock = std::chrono::steady_clock;
  const bool isDrawn = state.range(0);
  Seconds longestFrame = 0;
  int frames = 0;
  for (auto _ : state) {
    harness::Game game({.watched = isDrawn});
    harness::Phone& phone = game.Begin();
    harness::Board board(game, phone);
    board.From("score 19; L1 Volt; rolls 40 40 40 40");
    phone.Tap("EndTurn");
    phone.See("Leave", 60);
    phone.Press(phone.Reach("Leave"));
    if (isDrawn) game.GetPhotographer().Shoot();

    Seconds waited = 0, last = 0, lastPicture = 0;
    for (frames = 0; frames == 0 || !IsDashboardThere(phone); ++frames) {
      if (waited > harness::kPatience) game.Fail("the dashboard doesn't answer");
      const Clock::time_point begin = Clock::now();
      const bool isCovered = LoadingScreen::IsActive();
      frames == 0 ? phone.Release() : game.Frame(last);
      const bool isSeen = !isCovered || waited - lastPicture >= kPictureWhileLoading;
      if (isDrawn && isSeen) game.GetPhotographer().Draw();
      const std::chrono::duration<double> passed = Clock::now() - begin;
      const Seconds took = isDrawn ? passed.count() : phone.FrameWork();
      last = LoadingScreen::IsActive() ? took + kPauseWhileLoading
                                       : std::max(took, harness::Game::kFrame);
      waited += last;
      if (isSeen) lastPicture = waited;
      longestFrame = std::max(longestFrame, phone.FrameWork());
    }
    state.SetIterationTime(waited);
  }
  state.counters["frames"] = frames;
  state.counters["longest_frame_ms"] = longestFrame * 1000;
}
BENCHMARK(LeaveToTheDashboard)
    ->ArgName("drawn")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(3)
    ->UseManualTime();
}  // namespace
