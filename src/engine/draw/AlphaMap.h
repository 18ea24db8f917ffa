#pragma once

#include <cstdint>
#include <vector>

#include "engine/Math.h"

struct Pixels;

/// Where a picture is solid and where it is clear, block by block.
class AlphaMap {
 public:
  /// `Mixed` also where it isn't known.
  enum Alpha : uint8_t { Solid = 1, Clear = 2, Mixed = 3 };

  AlphaMap() = default;
  /// From the picture in half its size.
  explicit AlphaMap(const Pixels& half);

  /// Between two places of the texture, 0 to 1. What lies beyond counts as the border does.
  Alpha Within(Vec2 low, Vec2 high) const;
  Alpha Whole() const { return _whole; }

 private:
  int _columns = 0, _rows = 0;
  Vec2 _blocksPerSide;
  std::vector<uint8_t> _blocks;
  Alpha _whole = Mixed;
};
