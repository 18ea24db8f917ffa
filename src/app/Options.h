#pragma once

#include <optional>
#include <string>

#include "engine/Math.h"

/// What the command line asks for.
struct Options {
  /// The folder or address that content comes from.
  std::string content = "build/content";
  /// A template to open instead of the game.
  std::string scene;
  /// The window in pixels.
  Vec2 size{540, 1080};
  /// It was asked for, so it is kept even where the display is smaller.
  bool keepsSize = false;
  /// What the device's notch covers of it above (x), and its home bar below (y).
  Vec2 insets;
  /// Saves a picture of the screen after some time, and quits.
  std::string picture;
  Seconds pictureAfter = 1;
  /// Plays until the main menu is there, says how long each step took, and quits.
  bool times = false;
  /// With the developers' counters and the debug panel.
  bool development = false;
  /// A player who is weeks into the game, and has seen its trailer long ago.
  bool seasoned = false;
  /// Plays as somebody other than the first player of this machine.
  std::string player;
  /// The game's, which the program knows.
  std::string version = "1.0.0";

  // For tests.
  /// Where the device keeps its things, instead of the system's folder.
  std::string folder;
  /// Nothing is drawn or heard, and `Client::Frame` is called by hand. `size` is the screen's.
  bool windowless = false;
  /// Somebody else draws a windowless game all along, so pictures are decoded as they are loaded.
  bool watched = false;

  /// None when the game is not to run: after --help, or a mistake, which is explained.
  static std::optional<Options> Parse(int argc, char** argv, int& exitCode);
};
