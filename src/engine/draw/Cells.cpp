/*
 * Marks which parts of the screen are covered, on a grid of up to 64 columns with one bit for each
 * cell and one word for each row. `Reset` sets the size of the cells and has to come first.
 * `Touching` rounds a box outwards and `Within` inwards, so the one gives all cells a box needs
 * and the other those it fills. `Add` and `AddConvex` mark cells, `Has` asks for them, and
 * `Enclose` gathers marked rows into few rectangles.
 */
#include "engine/draw/Cells.h"

#include <bit>

namespace {
constexpr int kCellsInRow = 64;
/// What ends on a cell's edge but for rounding has reached it.
constexpr float kCellSlack = 0.002f;

/// A whole number from 0 to `most`, whatever the value is.
int CellNumber(float value, size_t most) {
  // Limited before the conversion, which is undefined for floats too large for an int. What isn't
  // a number fails the comparison and gives 0.
  return value > 0 ? int(std::min(value, float(most))) : 0;
}

uint64_t ColumnsBetween(int first, int end) {
  // From 2 to 5 this is three ones moved up by two: 11100 in binary. An empty stretch must be
  // caught first, as a shift by all 64 bits is undefined.
  return end > first ? ~uint64_t(0) >> (kCellsInRow - (end - first)) << first : 0;
}

/// Calls back with the first column and the end of each stretch of cells.
void ForEachStretch(uint64_t row, auto call) {
  while (row) {
    const int first = std::countr_zero(row), end = first + std::countr_one(row >> first);
    call(first, end);
    row &= ~ColumnsBetween(first, end);
  }
}

uint64_t WithoutNarrowGaps(uint64_t row) {
  constexpr int kWideGap = 8;
  // Far enough left that the space before the first stretch never counts as a gap, even at column
  // 0. The walk has its own copy of the row, so filling doesn't disturb it.
  int last = -kWideGap;
  ForEachStretch(row, [&](int first, int end) {
    if (first - last < kWideGap) row |= ColumnsBetween(last, first);
    last = end;
  });
  return row;
}
}  // namespace

void Cells::Reset(Vec2 screen) {
  _screen = screen;
  // A width of 1080 gives 16.875, so cells of 17 pixels and 64 columns. Rounding down would need
  // more columns than a word has bits.
  _side = std::max(std::ceil(screen.x / kCellsInRow), 4.f);
  _rows.assign(size_t(std::max(std::ceil(screen.y / _side), 0.f)), 0);
}

Cells::Range Cells::Touching(Box box) const {
  const float right = std::min(box.Right(), _screen.x);
  return {CellNumber(box.y / _side, _rows.size()),
          CellNumber(std::ceil(box.Top() / _side), _rows.size()),
          ColumnsBetween(CellNumber(box.x / _side, kCellsInRow),
                         CellNumber(std::ceil(right / _side), kCellsInRow))};
}

// With cells of 4 pixels, a box from 10 to 20 fills columns 3 and 4, while `Touching` also gives
// column 2.
Cells::Range Cells::Within(Box box) const {
  const auto first = [&](float place, size_t most) {
    return CellNumber(std::ceil((place - kCellSlack) / _side), most);
  };
  // The last cells may reach beyond the screen.
  const auto end = [&](float place, float screen, size_t most) {
    place += kCellSlack;
    return CellNumber(place >= screen ? std::ceil(screen / _side) : place / _side, most);
  };
  return {first(box.y, _rows.size()), end(box.Top(), _screen.y, _rows.size()),
          ColumnsBetween(first(box.x, kCellsInRow), end(box.Right(), _screen.x, kCellsInRow))};
}

Box Cells::Cell(int column, int row) const {
  const Vec2 at = Vec2{float(column), float(row)} * _side;
  return {at.x, at.y, std::min(_side, _screen.x - at.x), std::min(_side, _screen.y - at.y)};
}

// An empty range is always covered.
bool Cells::Has(Range range) const {
  for (int row = range.bottom; row < range.top; ++row)
    if (range.columns & ~(*this)[row]) return false;
  return true;
}

void Cells::Add(Range range) {
  for (int row = range.bottom; row < range.top; ++row) (*this)[row] |= range.columns;
}

void Cells::AddConvex(Range range, std::span<const HalfPlane> bounds) {
  for (int row = range.bottom; row < range.top; ++row) {
    const Box cell = Cell(0, row);
    float left = 0, right = _screen.x;
    for (const auto& [inwards, distance] : bounds) {
      // How much `inwards.x * x` must still give at the row's less favourable edge; what holds
      // there holds over the cell's full height. For inwards {1, 1}, distance 20 and a row from 8
      // to 12 it is 12, less the slack, so cells count from x = 12 on.
      const float lacking =
          distance - kCellSlack - std::min(inwards.y * cell.y, inwards.y * cell.Top());
      if (inwards.x > 0) {
        left = std::max(left, lacking / inwards.x);
      } else if (inwards.x < 0) {
        // Dividing by a negative number turns the lower limit into an upper one.
        right = std::min(right, lacking / inwards.x);
      } else if (!(lacking <= 0)) {
        right = 0;
      }
    }
    (*this)[row] |= range.columns & Within({left, 0, right - left, 0}).columns;
  }
}

void Cells::Enclose(int bottom, int top, float worth, std::vector<Box>& rectangles) const {
  // Rows join a band until it would hold too many cells that they don't.
  uint64_t band = 0;
  int first = 0, last = 0, needed = 0;
  const auto close = [&] {
    ForEachStretch(std::exchange(band, 0), [&](int left, int right) {
      rectangles.push_back({float(left) * _side, float(first) * _side, float(right - left) * _side,
                            float(last + 1 - first) * _side});
    });
  };
  for (int row = bottom; row < top; ++row) {
    const uint64_t own = WithoutNarrowGaps((*this)[row]);
    if (!own) continue;
    needed += std::popcount(own);
    // All cells of the joined band, empty rows in between included.
    const int held = std::popcount(WithoutNarrowGaps(band | own)) * (row + 1 - first);
    // `worth` is an area in pixels. If a row of 10 cells meets one of 20 that contains it, 40 are
    // held and 30 needed; with cells of 4 pixels the surplus is 160, and a `worth` of 100 keeps
    // them apart.
    if (!band || float(held - needed) * _side * _side > worth) {
      close();
      first = row;
      needed = std::popcount(own);
    }
    band = WithoutNarrowGaps(band | own);
    last = row;
  }
  close();
}
