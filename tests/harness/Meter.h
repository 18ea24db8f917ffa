#pragma once

#include <string>

#include "engine/Math.h"

namespace harness {
class Game;

/// Draws a game's frames as the client does, and says what they cost and how much memory the
/// process has. The server lives in the same process, and counts too.
class Meter {
 public:
  explicit Meter(Game& game);

  /// A line about the screen as it stands, and about the frames since the last line.
  void Tell(const std::string& screen);
  /// The screen that computes most and the most memory so far, and the memory now.
  void Sum();

 private:
  struct Cost {
    /// By the clock; what all threads have computed meanwhile; and the game's own thread of that.
    Seconds waited = 0, computed = 0, alone = 0;
  };

  /// The game's last frame, and drawing it to the last pixel.
  Cost DrawFrame();

  Game& _game;
  Seconds _longestWork = 0, _longest = 0, _slowest = 0;
  Cost _worst;
  std::string _worstScreen;
  double _mostMemory = 0, _memoryAtSum = 0;
};

}  // namespace harness
