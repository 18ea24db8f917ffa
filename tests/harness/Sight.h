#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/scene/World.h"

namespace harness {

/// What a player sees and can touch in this frame. Not seen is what is switched off, faded out,
/// shrunk to nothing, outside the screen or its list's window, or behind something solid that fills
/// the screen.
///
/// A target is a whole text without its markup, in either case, or the name of a node; `*` stands
/// for any characters. "Offers > Buy" looks only below the first; where the first is a text, as in
/// "Momo > Invite", it takes the one that is nearest to it in the tree. "Card[2]" is the second in
/// reading order.
class Sight {
 public:
  explicit Sight(World& world);
  /// Whether anything is called so, seen or not: for whoever waits, so that he looks only then.
  static bool MayFind(World& world, std::string_view target);

  /// In reading order.
  std::vector<Object*> Find(std::string_view target) const;

  struct Touchable {
    std::optional<Vec2> pixel;
    std::string obstacle;  ///< why there is none
  };
  Touchable Reach(const Object& object) const;
  /// The first of them that a finger can meet.
  Touchable Reach(std::string_view target) const;
  /// Why a finger there wouldn't touch it. Empty: it would.
  std::string ObstacleAt(const Object& object, Vec2 pixel) const;
  /// What a finger there would touch instead. Empty: it, or a part of it, whether on or off.
  std::string MissAt(std::string_view target, Vec2 pixel) const;

  /// All that answers a finger now, with its middle.
  std::vector<std::pair<const Object*, Vec2>> Controls() const;

  /// In pixels, as far as it is on the screen.
  Box BoxOf(const Object& object) const;
  /// Of the whole screen, or of one node, in reading order.
  std::vector<std::string> Texts(const Object* below = nullptr) const;
  /// The nodes that are seen, indented, with their places and texts.
  std::string Tree(const Object* below = nullptr) const;

 private:
  struct Seen {
    Object* object = nullptr;
    int drawn = 0;  // the place of its last graphic in the drawing order
    Box box;        // around its graphics
    std::optional<std::string> text;
    std::optional<std::string> english = {};  // of a translated label, which answers to both
  };

  void Add(Object& object, int drawn, Box box);
  std::vector<Object*> Matching(std::string_view pattern) const;
  /// Sorts in reading order: the line, from the top, and the place in it.
  std::pair<long, float> PlaceOf(const Object& object) const;
  std::vector<Object*> Narrow(const std::vector<Object*>& places,
                              const std::vector<Object*>& candidates) const;
  void WriteTree(const Object& object, int depth, std::string& tree) const;

  World& _world;
  Box _screen;
  std::unordered_map<const Object*, Seen> _seen;
  std::vector<const Object*> _order;                 // as they were found
  std::unordered_map<const Object*, int> _graphics;  // all places in the drawing order
};

/// Its name, with some of those above it.
std::string PathOf(const Object& object);
/// In either case; `*` in the pattern stands for any characters.
bool Matches(std::string_view text, std::string_view pattern);

}  // namespace harness
