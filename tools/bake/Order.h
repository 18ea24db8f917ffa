#pragma once

#include <string>

#include "Drawing.h"
#include "Plates.h"

/// A picture that the game will ask for, on its way into an atlas.
struct Order {
  std::string key;
  Drawing drawing;
  /// What counts as the picture's size: the drawing's frame, without what sticks out of it.
  Frame rect;
  Edges border;
  /// What it is shown together with, where a sheet makes an atlas for each group.
  std::string group;
  /// Its files are missing or broken, which has been reported; a placeholder shows it.
  bool missing = false;
};
