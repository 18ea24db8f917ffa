/*
 * Arranges children of one or more cells in passes that build on each other. HorizontalInput()
 * counts the cells, VerticalInput() turns them into a wished height, HorizontalLayout() counts
 * again and sets the sizes, and VerticalLayout() gives each child a line and places it. They share
 * the total of cells and the counts per axis, so the cells must be counted before the lines.
 * `_spots` is filled anew for each placing and runs parallel to LayoutChildren().
 */
#include "ui/kit/layout/SpanGridLayoutGroup.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"

REGISTER_COMPONENT(SpanGridLayoutElement);
REGISTER_COMPONENT(SpanGridLayoutGroup);

namespace {
float Part(Vec2 v, Axis axis) {
  return axis == Axis::Horizontal ? v.x : v.y;
}
/// Lines for this many cells, at least one.
int Lines(int64_t cells, int perLine) {
  // Rounds up: 7 cells with 3 per line give (7 + 2) / 3 = 3 lines.
  return int(std::max<int64_t>((cells + perLine - 1) / perLine, 1));
}
}  // namespace

int SpanGridLayoutElement::GetCellCount(const Grid& layoutController, Axis axis) const {
  const bool horizontal = axis == Axis::Horizontal;
  const int span = horizontal ? _cellSpanX : _cellSpanY;
  const int other = horizontal ? _cellSpanY : _cellSpanX;
  const Grid::Constraint own =
      horizontal ? Grid::Constraint::FixedColumnCount : Grid::Constraint::FixedRowCount;
  if (layoutController.GetConstraint() == own) {
    // A child of 5 by 2 in a grid of 4 columns takes min(5, 4) * 2 = 8 cells.
    return std::min(span, layoutController.ConstraintCount()) * other;
  }
  // Across the fixed axis a child counts as one cell, whatever its span.
  if (layoutController.GetConstraint() != Grid::Constraint::Flexible) return 1;
  const float cell = Part(layoutController.CellSize(), axis);
  // Guards the division below.
  if (cell <= 0) return span;
  // Something that is wider than the whole grid still takes a cell.
  const float fitting = Part(layoutController.GetRect().Size(), axis) / cell;
  // The fraction is cut off: a span of 3 in a room of 250 with cells of 100 gives 2.
  return std::max(int(std::min(float(span), fitting)), 1);
}

SpanGridLayoutGroup::Child SpanGridLayoutGroup::At(size_t index) const {
  Rect& rect = *LayoutChildren()[index];
  return {rect, rect.GetObject().Get<SpanGridLayoutElement>()};
}

int SpanGridLayoutGroup::CellsOf(const Child& child, Axis axis) const {
  return child.span ? child.span->GetCellCount(*this, axis) : 1;
}

void SpanGridLayoutGroup::HorizontalInput() {
  Grid::HorizontalInput();
  // Widths may depend on the number of lines, long before heights are asked for.
  CountCells();
}

void SpanGridLayoutGroup::CountCells() {
  const Axis axis =
      GetConstraint() == Constraint::FixedRowCount ? Axis::Vertical : Axis::Horizontal;
  // Only a flexible grid cuts a child off at one line. With a fixed count its cells may cover
  // several lines, so they must all go into the total.
  const int most = GetConstraint() == Constraint::Flexible ? FittingCells(axis) : INT_MAX;
  _totalChildCellCount = 0;
  for (size_t i = 0; i < LayoutChildren().size(); ++i) {
    _totalChildCellCount += std::min(CellsOf(At(i), axis), most);
  }
}

void SpanGridLayoutGroup::CountLines() {
  // Both begin with the constraint, and the axis that isn't fixed is overwritten below: 7 cells in
  // 3 fixed columns give 3 by 3.
  _cellCountX = _cellCountY = ConstraintCount();
  if (GetConstraint() != Constraint::FixedColumnCount) {
    _cellCountX = GetConstraint() == Constraint::Flexible
                      ? FittingCells(Axis::Horizontal)
                      : Lines(_totalChildCellCount, ConstraintCount());
  }
  if (GetConstraint() != Constraint::FixedRowCount) {
    _cellCountY = GetConstraint() == Constraint::Flexible
                      ? FittingCells(Axis::Vertical)
                      : Lines(_totalChildCellCount, ConstraintCount());
  }
}

int SpanGridLayoutGroup::CellsPerLine() const {
  return StartAxis() == Axis::Horizontal ? _cellCountX : _cellCountY;
}

void SpanGridLayoutGroup::HorizontalLayout() {
  CountCells();
  CountLines();
  for (size_t i = 0; i < LayoutChildren().size(); ++i) {
    const Child child = At(i);
    Vec2 size = CellSize();
    if (child.span) {
      size.x *= float(std::min(CellsPerLine(), child.span->CellSpanX()));
      // Keeps the height it has, which is how a child with a span can be higher than a cell.
      size.y = child.rect.Height();
    }
    child.rect.Drive(*this, Driven::All);
    child.rect.SetAnchors({0, 1}, {0, 1});
    child.rect.SetSizeDelta(size);
  }
}

void SpanGridLayoutGroup::VerticalInput() {
  float height = 0;
  if (GetConstraint() == Constraint::Flexible) {
    height = FlexibleHeight();
  } else {
    CountLines();
    const bool empty = _totalChildCellCount == 0;
    // Lines() gives at least one, so an empty grid would otherwise ask for the height of a row.
    if (empty && GetConstraint() == Constraint::FixedColumnCount) _cellCountY = 0;
    height = BlockSize(Axis::Vertical, _cellCountY);
  }
  height += GetPadding().Along(Axis::Vertical);
  SetWish(Axis::Vertical, {height, height, -1});
}

float SpanGridLayoutGroup::FlexibleHeight() {
  const int perLine = _cellCountX = FittingCells(Axis::Horizontal);
  int64_t cells = 0;
  int lines = 0;
  float height = 0;
  for (size_t i = 0; i < LayoutChildren().size(); ++i) {
    const Child child = At(i);
    const int taken = std::min(CellsOf(child, Axis::Horizontal), perLine);
    const int64_t column = cells % perLine;
    // A child that doesn't fit into the rest of a line uses that rest up. With 4 per line, 3 taken
    // and a child of 2, the count goes to 4 and then to 6, which makes 2 lines.
    if (column + taken > perLine) cells += perLine - column;
    cells += taken;
    // The number of lines changes only with a child that opens one, so the others add no height.
    if (Lines(cells, perLine) == lines) continue;
    lines = Lines(cells, perLine);
    height += child.span ? child.rect.Height() : CellSize().y;
  }
  _cellCountY = lines;
  return height + Spacing().y * float(lines - 1);
}

void SpanGridLayoutGroup::FillLines(int inFirstLine) {
  const int perLine = CellsPerLine();
  _spots.clear();
  _firstLineCells = _lastLineCells = 0;
  int line = 0, place = 0;
  for (size_t i = 0; i < LayoutChildren().size(); ++i) {
    const int taken = std::min(CellsOf(At(i), StartAxis()), perLine);
    if (place > 0 && place + taken > (line == 0 ? inFirstLine : perLine)) {
      ++line;
      place = 0;
    }
    _spots.push_back({line, place, taken});
    place += taken;
    if (line == 0) _firstLineCells = place;
    _lastLineCells = place;
  }
}

void SpanGridLayoutGroup::VerticalLayout() {
  // The calls of `_spots.back()` below need at least one child.
  if (LayoutChildren().empty()) return;
  CountLines();
  const Axis along = StartAxis();
  const bool byRows = along == Axis::Horizontal;
  const int perLine = CellsPerLine();
  FillLines(perLine);
  if (!_allowWidow && _spots.back().line > 0 && _lastLineCells == 1) {
    // 7 single cells with 3 per line stand as 3, 3, 1. With one fewer in the first line they
    // become 2, 3, 2.
    FillLines(_firstLineCells - 1);
    // Wide children may have left another one alone instead.
    if (_lastLineCells == 1) FillLines(perLine);
  }

  // Only the cells that are taken are aligned.
  const int lines = _spots.back().line + 1, total = std::max(_totalChildCellCount, 1);
  // Lines run along the start axis: by rows, 2 cells in a grid of 4 columns form a block 2 columns
  // wide, and by columns each line is a column.
  const int columns = std::min(_cellCountX, byRows ? total : lines);
  const int rows = std::min(_cellCountY, byRows ? lines : total);
  const Vec2 start{StartOffset(Axis::Horizontal, BlockSize(Axis::Horizontal, columns)),
                   StartOffset(Axis::Vertical, BlockSize(Axis::Vertical, rows))};
  const auto startOfLine = [&](int line) {
    // With widows allowed even a short last line begins where the block does.
    if (_allowWidow || (line > 0 && line < lines - 1)) return start;
    const int cells = line == 0 ? _firstLineCells : _lastLineCells;
    const float offset = StartOffset(along, BlockSize(along, cells));
    return byRows ? Vec2{offset, start.y} : Vec2{start.x, offset};
  };

  // The corner's number tells right by its lowest bit and bottom by the next one, so 3 is the
  // lower right.
  const bool fromRight = int(StartCorner()) % 2 == 1, fromBottom = int(StartCorner()) / 2 == 1;
  float extra = 0;  // by how much the lines so far were thicker than a cell
  for (size_t i = 0; i < _spots.size(); ++i) {
    const Spot& spot = _spots[i];
    int column = byRows ? spot.place : spot.line, row = byRows ? spot.line : spot.place;
    // Counted from the other side, a wide child starts at what was its last cell: with 4 columns,
    // place 0 and 2 taken it gets column 4 - 0 - 2 = 2.
    if (fromRight) column = columns - column - (byRows ? spot.taken : 1);
    if (fromBottom) row = rows - row - (byRows ? 1 : spot.taken);
    Vec2 corner =
        startOfLine(spot.line) + (CellSize() + Spacing()) * Vec2{float(column), float(row)};
    (byRows ? corner.y : corner.x) += extra;

    const Child child = At(i);
    // The width of a child with a span was set in HorizontalLayout(), which therefore has to run
    // before this.
    const Vec2 size = child.span ? child.rect.Size() : CellSize();
    Place(child.rect, Axis::Horizontal, corner.x, size.x);
    Place(child.rect, Axis::Vertical, corner.y, size.y);
    // Comes after the child itself is placed, so that only later lines move: by rows, one that is
    // 150 high among cells of 100 pushes them on by 50.
    if (spot.taken >= perLine) extra += byRows ? size.y - CellSize().y : size.x - CellSize().x;
  }
}
