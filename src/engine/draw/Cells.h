#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/Math.h"

/// A part of the screen, coarsely: square cells, 64 to a row. All places are in pixels from the
/// lower left.
class Cells {
 public:
  /// The cells that a box touches: the rows from `bottom` to below `top`, and a bit for each
  /// column.
  struct Range {
    int bottom = 0, top = 0;
    uint64_t columns = 0;
  };
  /// All places that lie at least `distance` along `inwards`, which has the length 1.
  struct HalfPlane {
    Vec2 inwards;
    float distance = 0;
  };

  /// No cell is in it.
  void Reset(Vec2 screen);

  Range Touching(Box box) const;
  /// Those that lie wholly in the box.
  Range Within(Box box) const;
  float Side() const { return _side; }
  /// As far as it is on the screen.
  Box Cell(int column, int row) const;

  uint64_t& operator[](int row) { return _rows[size_t(row)]; }
  uint64_t operator[](int row) const { return _rows[size_t(row)]; }
  bool Has(Range range) const;
  void Add(Range range);
  /// Of the range, the cells that lie wholly within all these bounds.
  void AddConvex(Range range, std::span<const HalfPlane> bounds);

  /// Appends rectangles that don't overlap and together hold all cells of these rows. One more
  /// rectangle is taken where it saves `worth` pixels.
  void Enclose(int bottom, int top, float worth, std::vector<Box>& rectangles) const;

 private:
  Vec2 _screen;
  float _side = 1;
  std::vector<uint64_t> _rows;
};
