#pragma once

#include <array>
#include <boost/json.hpp>
#include <functional>
#include <string>
#include <vector>

#include "Drawing.h"

/// Main, shade, light, belly, accent and deep: the colours that a friend's parts are drawn in.
using Palette = std::array<std::string, 6>;

/// Something that a friend holds or wears, or that flies around it.
struct Thing {
  std::string name;
  double x = 0, y = 0, scale = 1;
};

/// What one friend is made of. Parts are named as in `friends.json`; "" is none.
struct Friend {
  std::string cardClass;
  std::string body, head, eyes, mouth, arm, rightArm, foot, mark;
  Palette palette;
  std::vector<Thing> behind, front;
  /// Degrees, clockwise, about the middle of the friend.
  double turn = 0;
};

/// One drawing in its place: its joint, (200, 200) in the part's own space, lies at (x, y).
struct Part {
  enum Slot {
    Behind,
    HeadBehind,
    LeftArm,
    LeftFoot,
    RightArm,
    RightFoot,
    Body,
    Mark,
    Mouth,
    Eyes,
    Head,
    Front
  };
  Slot slot = Body;
  /// A file below the art folder.
  std::string file;
  double x = 200, y = 200, scale = 1;
  /// Class emblems are icons: smaller, white, and drawn around (48, 48).
  bool emblem = false;
};

/// Builds friends from their parts. A friend that nobody drew gets parts by its name, always the
/// same ones.
class FriendArt {
 public:
  /// How a part's file is read; throws when it is missing.
  using Reader = std::function<const Drawing&(const std::string& file)>;

  FriendArt(boost::json::object rules, Reader read);

  /// The friend that was chosen for this name, or else the one that follows from name and class.
  Friend Named(std::string_view name, std::string_view cardClass, bool legendary) const;
  /// From the fields of a `friend` entry in `pictures.json`.
  Friend Described(const boost::json::object& fields) const;

  /// All parts from back to front.
  std::vector<Part> Parts(const Friend& made) const;
  /// One part in its own 400 x 400 space, in the friend's colours.
  Drawing PartDrawing(const Friend& made, const Part& part) const;
  /// The whole friend in one drawing.
  Drawing Whole(const Friend& made) const;
  /// Things in front of or behind a whole picture, as SVG.
  std::string ThingShapes(const std::vector<Thing>& things, std::set<std::string>& files) const;

  Recoloring Colors(const Palette& palette) const;
  Frame Canvas() const { return _canvas; }
  double Ground() const { return _ground; }
  const boost::json::object& Rules() const { return _rules; }

  static std::vector<Thing> ReadThings(const boost::json::object& fields, std::string_view name);
  static Palette ReadPalette(const boost::json::array& colors);

 private:
  boost::json::object _rules;
  Reader _read;
  Frame _canvas;
  double _ground = 0;
};
