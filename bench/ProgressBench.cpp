// The road and the map have their first picture at most 150 ms after the tap; scrolling the one and
// zooming the other may cost 4 ms of own work a frame.
#include <benchmark/benchmark.h>

#include "core/GameEventDispatcher.h"
#include "data/progression/MilestoneService.h"
#include "engine/ui/controls/Control.h"
#include "menu/dashboard/ScreenDashboard.h"
#include "progression/journey/JourneyMap.h"
#include "progression/road/DiscoveryRoadSmartScrollRect.h"
#include "progression/road/ScreenDiscoveryRoad.h"
#include "protocol/menu/ScreenEvents.h"
#include "tests/harness/Game.h"

namespace {
// Raises the button's event directly, without a touch, then runs frames until a Screen is found
// under the same root. The reference belongs to the game's objects and is of no use once the
// screen is gone.
template <class Screen>
Screen& OpenFromDashboard(harness::Game& game, const char* button) {
  Object& root = game.InHand().Service<MilestoneService>().GetObject();
  root.Find<ScreenDashboard>()->GetObject().FindByName(button)->Get<Button>()->clicked.Raise();
  game.WaitFor(button, [&] { return root.Find<Screen>() != nullptr; });
  // The wait ends as soon as the screen exists; this frame adds one in which it is there from the
  // start.
  game.Frame();
  return *root.Find<Screen>();
}

// Only the way from the click through the frame after the screen appears is timed. Closing, and
// half a second before and after it, run with the clock paused, so that each round starts from the
// dashboard again.
template <class Screen>
void FirstPictureOf(benchmark::State& state, const char* button) {
  harness::Game game;
  game.Begin().See("Play");
  for (auto _ : state) {
    Screen& screen = OpenFromDashboard<Screen>(game, button);
    state.PauseTiming();
    game.Play(0.5);
    screen.Close();
    game.Play(0.5);
    state.ResumeTiming();
  }
}

void RoadOpens(benchmark::State& state) {
  FirstPictureOf<ScreenDiscoveryRoad>(state, "Road");
}
BENCHMARK(RoadOpens)->Unit(benchmark::kMillisecond)->Iterations(5);

void MapOpens(benchmark::State& state) {
  FirstPictureOf<JourneyMap>(state, "Journey");
}
BENCHMARK(MapOpens)->Unit(benchmark::kMillisecond)->Iterations(5);

void RoadScrolls(benchmark::State& state) {
  harness::Game game;
  game.Begin().See("Play");
  auto& scroll =
      *OpenFromDashboard<ScreenDiscoveryRoad>(game, "Road").Find<DiscoveryRoadSmartScrollRect>();
  // Lets the opening run out, so that its work doesn't fall into the first measured frames.
  game.Play(1);
  // Up and down the whole road, as fast as a hard swipe.
  int frame = 0;
  for (auto _ : state) {
    // A triangle between 0 and 1: frame 1 gives 299/300, frame 300 gives 0 and frame 600 gives 1
    // again, so each way takes 300 frames.
    scroll.SetNormalizedPosition({0, float(std::abs(++frame % 600 - 300)) / 300});
    game.Frame();
  }
}
BENCHMARK(RoadScrolls)->Unit(benchmark::kMillisecond);

void MapZooms(benchmark::State& state) {
  harness::Game game;
  game.Begin().See("Play");
  JourneyMap& map = OpenFromDashboard<JourneyMap>(game, "Journey");
  game.Play(1);
  int frame = 0;
  for (auto _ : state) {
    // An event every 15 frames: visible at frame 0, hidden at 15, visible at 30. The frames
    // between them are measured too, so the figure is the mean over the whole movement.
    if (frame % 15 == 0) {
      map.DispatchEvent(JourneyScreenToggled{.isVisible = frame % 30 == 0,
                                             .Context = map.Find<WidgetDistrict>()});
    }
    ++frame;
    game.Frame();
  }
}
BENCHMARK(MapZooms)->Unit(benchmark::kMillisecond);
}  // namespace
