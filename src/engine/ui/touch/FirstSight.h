#pragma once

#include <cstdint>
#include <vector>

#include "engine/Math.h"
#include "engine/scene/Ref.h"

class Object;
class World;

/// Since when the player can see what takes his taps, whatever has brought it to light: it has
/// opened, something in front of it has gone, or a list has brought it in.
class FirstSight {
 public:
  /// Once in a frame, and before a finger whenever something may have changed since.
  void Look(World& world);
  /// For how long he had seen it then, or a part of it. What is too small to be noticed here has
  /// come with what it lies on.
  Seconds SeenFor(const Object& object, Seconds now) const;
  /// It stays where it is, but is something else for him now.
  void Renew(const Object& object);

 private:
  struct Sighting {
    Entity::Id graphic = 0;
    uint32_t look = 0;  ///< the last one that has met it
    Seconds since = 0;
  };
  class Points {
   public:
    Points(Vec2 screen, std::vector<uint64_t>& covered);
    /// Whether something there can be seen, between all that lies in front of it. In steps from
    /// point to point.
    bool Meet(const Box& box, bool hides);
    bool AreCovered() const { return _open == 0; }
    float apart;

   private:
    std::vector<uint64_t>& _covered;
    int _across;
    int _open;  ///< rows in which something behind can still be seen
  };

  void Note(const Entity& graphic, bool isClear, Seconds now);
  const Sighting* Find(const Entity& graphic) const;

  std::vector<Sighting> _sightings;  // by the slot of the graphic's id
  uint32_t _look = 0;
  // Kept for their memory.
  std::vector<uint64_t> _covered;
  std::vector<Box> _clips;
  std::vector<char> _takes;
};
