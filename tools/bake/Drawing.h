#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "Picture.h"

/// A part of a drawing's own space, y down as in SVG files.
struct Frame {
  double x = 0, y = 0, width = 0, height = 0;
  bool operator==(const Frame&) const = default;
};

/// Vector art ready to be drawn: SVG shapes and the frame that shows them.
struct Drawing {
  std::string shapes;
  Frame frame;
  /// Where the shapes came from, to name the culprit when they can't be drawn.
  std::set<std::string> files;
};

/// From colour to colour, both as "#14213D".
using Recoloring = std::map<std::string, std::string, std::less<>>;

/// Takes an SVG file apart. Throws when it has no view box.
Drawing ReadSvg(std::string_view text);

/// Replaces all colours in one pass, so that two may change places.
std::string Recolored(std::string_view shapes, const Recoloring& colors);

/// The drawing's frame as a part of another drawing: its upper left at (x, y), turned about its
/// middle. What lies outside its frame is cut off.
std::string Placed(const Drawing& drawing, double x, double y, double width, double degrees = 0);

/// Draws with `scale` pixels for each unit. Throws when the shapes aren't sound SVG.
Picture Rasterized(const Drawing& drawing, double scale);
