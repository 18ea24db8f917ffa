/*
 * Measures a start step by step: a frame is timed between BeginFrame and EndFrame, and EndFrame
 * looks in the world for what has been reached. Reach stores a step with the time since the
 * program's start and the longest frame since the step before.
 */
#include "app/StartTimes.h"

#include "core/scenes/TrailerPlaying.h"
#include "data/DatabaseLoader.h"
#include "engine/ThreadTime.h"
#include "engine/scene/World.h"
#include "menu/MainMenu.h"
#include "ui/loading/LoadingScreenSplash.h"

// The first call fixes the value for all later ones, so it belongs early in the run.
StartTimes::Clock::time_point StartTimes::ProgramStart() {
  // Nothing has waited for anything yet.
  static const auto start = Clock::now() - std::chrono::duration_cast<Clock::duration>(
                                               std::chrono::duration<double>(ThreadTime()));
  return start;
}

void StartTimes::Reach(std::string step) {
  const std::chrono::duration<double> passed = Clock::now() - ProgramStart();
  _steps.push_back({std::move(step), passed.count(), std::exchange(_longestFrame, 0)});
}

void StartTimes::BeginFrame() {
  _frameStart = ThreadTime();
}

void StartTimes::EndFrame(const World& world, Seconds driver) {
  _longestFrame = std::max(_longestFrame, ThreadTime() - _frameStart - driver);
  const auto* loader = world.Find<DatabaseLoader>();
  // Steps in turn: at 0 it waits for loading to begin, at 1 for it to end, and at 2 both are
  // reported.
  if (loader && loader->DatabasesLoading() == (_data == 0) && _data < 2) {
    Reach(_data++ == 0 ? "session" : "the player's data");
  }
  const auto* menu = world.Find<MainMenu>();
  const auto* splash = world.Find<LoadingScreenSplash>();
  const bool isCovered = LoadingScreen::IsActive() && !(splash && splash->IsFading());
  if (menu && menu->IsReady() && !isCovered && !TrailerPlaying) {
    Reach("main menu");
    _ended = true;
  }
}

std::string StartTimes::Report() const {
  std::string report = "                     after    longest frame before\n";
  for (const Step& step : _steps) {
    report += fmt::format("{:18} {:5.0f} ms {:8.1f} ms\n", step.name, step.reached * 1000,
                          step.longestFrame * 1000);
  }
  return report;
}
