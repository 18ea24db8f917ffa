/*
 * Arranges the children of an object in a row, a column or a grid. The input passes work out what
 * the group itself wants, and the layout passes place the children in the room it got.
 * HorizontalInput has to run first, since it fills the child list that the other passes use. The
 * width has to be settled before a grid's VerticalInput, which may count its columns by it.
 */
#include "engine/ui/LayoutGroup.h"

#include <climits>

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Layout.h"

REGISTER_DESCRIBED_ENUM(Alignment);
REGISTER_DESCRIBED_ENUM(Grid::Corner);
REGISTER_DESCRIBED_ENUM(Grid::Constraint);
REGISTER_DESCRIBED_ENUM(Axis);
REGISTER_RECORD(Padding);
REGISTER_COMPONENT(Row);
REGISTER_COMPONENT(Column);
REGISTER_COMPONENT(Grid);

namespace {
float Part(Vec2 v, Axis axis) {
  return axis == Axis::Horizontal ? v.x : v.y;
}
}  // namespace

void LayoutGroup::SetPadding(Padding padding) {
  Change(_padding, padding);
}
void LayoutGroup::SetAlignment(Alignment alignment) {
  Change(_alignment, alignment);
}

void LayoutGroup::HorizontalInput() {
  _children.clear();
  for (Object* child : GetObject().Children()) {
    if (!child->IsActiveInHierarchy()) continue;
    const auto* element = child->Get<LayoutElement>();
    // By its switch: a size may be asked for while the branch wakes up, before its turn has come.
    if (element && element->IsEnabled() && element->IgnoresLayout()) continue;
    _children.push_back(&child->GetRect());
  }
}

// Goes over the object's children instead of the gathered list, so one that was placed earlier and
// has since become inactive is released too.
void LayoutGroup::Disabled() {
  for (Object* child : GetObject().Children()) child->GetRect().Release(*this);
}

// The alignments count row by row, three to a row, so their order matters: LowerCenter is 7, where
// 7 % 3 = 1 gives 0.5 across and 7 / 3 = 2 gives 1 down.
float LayoutGroup::AlignmentAlong(Axis axis) const {
  const int place = int(_alignment);
  return float(axis == Axis::Horizontal ? place % 3 : place / 3) / 2;
}

// Width 300 with padding 10 left and 20 right and a block of 170 leaves 100; centred, the block
// begins at 10 + 50 = 60. A block that is too large makes the surplus negative and, centred,
// sticks out on both sides.
float LayoutGroup::StartOffset(Axis axis, float size) const {
  const float surplus = Part(GetRect().Size(), axis) - size - _padding.Along(axis);
  return _padding.Before(axis) + surplus * AlignmentAlong(axis);
}

void LayoutGroup::Place(Rect& child, Axis axis, float position, float size) {
  child.Drive(*this, Driven::Position);
  child.SetInset(axis, position, size);
}

void Line::HorizontalInput() {
  LayoutGroup::HorizontalInput();
  Gather(Axis::Horizontal);
}

bool Line::Fits(const Rect& child, Axis axis) const {
  if (axis == Axis::Horizontal ? _fitWidth : _fitHeight) return true;
  const auto* fitter = child.GetObject().Get<ContentFitter>();
  return fitter && fitter->IsActiveAndEnabled() && fitter->Along(axis) != ContentFitter::Fit::None;
}

SizeWish Line::WishOfChild(const Rect& child, Axis axis) const {
  SizeWish wish;
  if (Fits(child, axis)) {
    wish = WishOf(child.GetObject(), axis);
  } else {
    const float size = Part(child.Size(), axis);
    // Minimum and preferred are equal, so Arrange can't squeeze a child that keeps its own size.
    wish = {size, size, 0};
  }
  if (axis == Axis::Horizontal ? _stretchWidth : _stretchHeight) {
    // Raises the share to at least 1; a child that asks for 3 keeps its 3.
    wish.flexible = std::max(wish.flexible, 1.f);
  }
  return wish;
}

void Line::Gather(Axis axis) {
  SizeWish total{0, 0, 0};
  for (const Rect* child : LayoutChildren()) {
    const SizeWish wish = WishOfChild(*child, axis);
    // Along the line the sizes add up; across it the largest child decides.
    if (axis == Direction()) {
      total.minimum += wish.minimum;
      total.preferred += wish.preferred;
      total.flexible += wish.flexible;
    } else {
      total.minimum = std::max(total.minimum, wish.minimum);
      total.preferred = std::max(total.preferred, wish.preferred);
      total.flexible = std::max(total.flexible, wish.flexible);
    }
  }
  float around = GetPadding().Along(axis);
  const size_t count = LayoutChildren().size();
  // Three children have two gaps. The check also keeps the unsigned count - 1 from wrapping around
  // when there are no children.
  if (axis == Direction() && count > 1) around += _spacing * float(count - 1);
  total.minimum += around;
  total.preferred += around;
  SetWish(axis, total);
}

void Line::Arrange(Axis axis) {
  const float room = Part(GetRect().Size(), axis);
  const auto place = [&](Rect& child, float position, float given) {
    if (Fits(child, axis)) return Place(child, axis, position, given);
    // The child is aligned inside its slot instead of filling it: 40 in a slot of 100, centred,
    // moves by 30.
    const float own = Part(child.Size(), axis);
    Place(child, axis, position + (given - own) * AlignmentAlong(axis), own);
  };

  if (axis != Direction()) {
    const float inner = room - GetPadding().Along(axis);
    for (Rect* child : LayoutChildren()) {
      const SizeWish wish = WishOfChild(*child, axis);
      // With minimum 50 and preferred 120, an inner size of 200 gives 120, or 200 if the child is
      // flexible; an inner size of 30 still gives 50.
      const float most = wish.flexible > 0 ? std::max(inner, wish.minimum) : wish.preferred;
      const float given = std::clamp(inner, wish.minimum, most);
      place(*child, StartOffset(axis, given), given);
    }
    return;
  }

  // Between the minimum and the preferred size all give way alike; beyond, the flexible ones grow.
  const SizeWish total = Wish(axis);
  // The total already holds padding and gaps, so it compares with the whole room.
  const float surplus = room - total.preferred;
  const float range = total.preferred - total.minimum;
  // Minimum 100, preferred 300 and room 200 give 0.5: each child stands halfway between its own
  // two sizes. If the range is 0, both ends are the same and the factor doesn't matter.
  const float generosity = range > 0 ? std::clamp((room - total.minimum) / range, 0.f, 1.f) : 0;
  // A surplus of 90 over shares of 1 and 2 gives 30 a share, so those children grow by 30 and 60.
  const float growth = surplus > 0 && total.flexible > 0 ? surplus / total.flexible : 0;
  // Room is left to align only if nobody grows into it. StartOffset takes the padding off itself,
  // so it has to come out of the size passed in.
  float position = surplus > 0 && total.flexible <= 0
                       ? StartOffset(axis, total.preferred - GetPadding().Along(axis))
                       : GetPadding().Before(axis);
  for (Rect* child : LayoutChildren()) {
    const SizeWish wish = WishOfChild(*child, axis);
    const float given = Lerp(wish.minimum, wish.preferred, generosity) + wish.flexible * growth;
    place(*child, position, given);
    position += given + _spacing;
  }
}

// The last cell needs no gap after it, so one spacing is added to the room: cells of 100 with gaps
// of 10 in 320 give 330 / 110 = 3.
int Grid::FittingCells(Axis axis) const {
  const float cell = Part(_cellSize + _spacing, axis);
  // Cells that take no room fit without end. Callers add the child count to this, which is why
  // they divide in 64 bits.
  if (cell <= 0) return INT_MAX;
  const float room = Part(GetRect().Size(), axis) - GetPadding().Along(axis);
  // The small extra keeps a cell that fits exactly.
  return std::max(1, int((room + Part(_spacing, axis) + 0.001f) / cell));
}

float Grid::BlockSize(Axis axis, int cells) const {
  return Part(_cellSize + _spacing, axis) * float(cells) - Part(_spacing, axis);
}

void Grid::HorizontalInput() {
  LayoutGroup::HorizontalInput();
  const int count = int(LayoutChildren().size());
  // A flexible grid can shrink to one column but prefers a block about as wide as it is high in
  // cells: 10 children ask for 4 columns.
  int least = 1, most = int(std::ceil(std::sqrt(float(count))));
  if (_constraint == Constraint::FixedColumnCount) {
    least = most = _constraintCount;
  } else if (_constraint == Constraint::FixedRowCount) {
    least = most = (count + _constraintCount - 1) / _constraintCount;
  }
  const float around = GetPadding().Along(Axis::Horizontal);
  SetWish(Axis::Horizontal, {around + BlockSize(Axis::Horizontal, least),
                             around + BlockSize(Axis::Horizontal, most), -1});
}

void Grid::VerticalInput() {
  const int count = int(LayoutChildren().size());
  int rows = _constraintCount;
  if (_constraint != Constraint::FixedRowCount) {
    const bool fixed = _constraint == Constraint::FixedColumnCount;
    const int columns = fixed ? _constraintCount : FittingCells(Axis::Horizontal);
    rows = int((int64_t(count) + columns - 1) / columns);
  }
  const float height = GetPadding().Along(Axis::Vertical) + BlockSize(Axis::Vertical, rows);
  SetWish(Axis::Vertical, {height, height, -1});
}

// Only sizes are set here. Positions wait for VerticalLayout, since the column of a child can
// depend on the number of rows.
void Grid::HorizontalLayout() {
  for (Rect* child : LayoutChildren()) {
    child->Drive(*this, Driven::All);
    child->SetAnchors({0, 1}, {0, 1});
    child->SetSizeDelta(_cellSize);
  }
}

void Grid::VerticalLayout() {
  const int count = int(LayoutChildren().size());
  if (count == 0) return;
  const auto lines = [&](int cells) { return int((int64_t(count) + cells - 1) / cells); };
  int columns = FittingCells(Axis::Horizontal), rows = FittingCells(Axis::Vertical);
  if (_constraint == Constraint::FixedColumnCount) {
    columns = _constraintCount;
    rows = lines(columns);
  } else if (_constraint == Constraint::FixedRowCount) {
    rows = _constraintCount;
    columns = lines(rows);
  }
  const bool byRows = _startAxis == Axis::Horizontal;
  const int perLine = byRows ? columns : rows;
  // Only the cells that are taken are aligned.
  columns = std::min(columns, byRows ? count : lines(perLine));
  // Five children by rows with room for 4 columns and 6 rows fill 2 rows, so a block of 4 by 2 is
  // aligned.
  rows = std::min(rows, byRows ? lines(perLine) : count);
  const Vec2 start{StartOffset(Axis::Horizontal, BlockSize(Axis::Horizontal, columns)),
                   StartOffset(Axis::Vertical, BlockSize(Axis::Vertical, rows))};
  // Relies on the values of Corner: odd ones are right, 2 and above are lower.
  const bool fromRight = int(_startCorner) % 2 == 1, fromBottom = int(_startCorner) / 2 == 1;
  for (int i = 0; i < count; ++i) {
    // With 4 to a line, child 5 gets column 1 and row 1 by rows, or column 1 and row 1 swapped in
    // role by columns.
    int column = byRows ? i % perLine : i / perLine;
    int row = byRows ? i / perLine : i % perLine;
    // Mirrors within the taken block: of 4 columns, the first child gets column 3.
    if (fromRight) column = columns - 1 - column;
    if (fromBottom) row = rows - 1 - row;
    const Vec2 place = start + (_cellSize + _spacing) * Vec2{float(column), float(row)};
    Place(*LayoutChildren()[size_t(i)], Axis::Horizontal, place.x, _cellSize.x);
    Place(*LayoutChildren()[size_t(i)], Axis::Vertical, place.y, _cellSize.y);
  }
}
