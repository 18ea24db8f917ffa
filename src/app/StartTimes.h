#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "engine/Math.h"

class World;

/// How long a start takes, from the program's beginning to the main menu, and its longest frames.
/// `--times` prints it.
class StartTimes {
 public:
  using Clock = std::chrono::steady_clock;

  /// What was loaded before `main` counts, too.
  static Clock::time_point ProgramStart();

  void Reach(std::string step);
  /// Before each frame, and after it. What the graphics driver took doesn't count.
  void BeginFrame();
  void EndFrame(const World& world, Seconds driver);
  /// The player sees the main menu.
  bool Ended() const { return _ended; }
  std::string Report() const;

 private:
  struct Step {
    std::string name;
    Seconds reached;
    Seconds longestFrame = 0;  ///< before it
  };

  std::vector<Step> _steps;
  Seconds _frameStart = 0;
  Seconds _longestFrame = 0;
  int _data = 0;
  bool _ended = false;
};
