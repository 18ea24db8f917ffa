/*
 * Lays out a grid of entries and moves a small set of cells over it. Show computes every entry's
 * place into `_gridCache`, makes the cells that are missing and fills them from the start. From
 * then on each `changed` event leads to RepositionFromQueue, which takes cells from one end of the
 * run to the other. All of this rests on one rule: the cell at position i of `_renderers` stands
 * for entry `_firstIndex` + i, so the order of the cells and the index must change together.
 */
#include "ui/kit/scrolling/SmartScrollRect.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Guard.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Scrollbar.h"
#include "ui/kit/scrolling/SmartRenderer.h"

REGISTER_COMPONENT(SmartScrollRect);

namespace {
/// Lines beyond what fits: a part of one is seen at either end.
constexpr int kSpareLines = 2;
/// Cells without an entry are that far outside: further than any screen is large.
constexpr float kParkingDistance = 10000;

// n cells need only n - 1 gaps, so one gap is added to the room: 320 with cells of 100 and gaps of
// 10 gives 330 / 110 = 3. The result is at least 1, as callers divide by it.
int Fitting(float room, float cell, float gap) {
  // The small extra keeps a cell that fits exactly.
  return std::max(1, int(std::floor((gap + room + 0.001f) / std::max(gap + cell, 1.f))));
}
}  // namespace

void SmartScrollRect::Created() {
  ScrollView::Created();
  changed.Add(this, &SmartScrollRect::RepositionFromQueue);
}

void SmartScrollRect::Show(int contentCount, MakeCell makeCell, Headers headers) {
  _fittedAt.reset();
  _contentCount = contentCount;
  _makeCell = std::move(makeCell);
  _headers = std::move(headers);
  if (!Content()) return;
  // Noted before the layout, so that RectChanged compares with the size that is being arranged
  // for.
  _arrangedSize = GetRect().Size();
  CalculateCapacity(contentCount);
  CalculateGrid(contentCount, 0, _headers);
  DropLostCells();
  // Each call has to return a new cell: one that is already registered doesn't raise the count,
  // and the loop would go on. Surplus cells from a longer list stay and are parked if no entry is
  // left for them.
  while (int(_renderers.size()) < _capacity) {
    RegisterSmartRenderer(_makeCell(*Content()).GetObject().GetOrAdd<SmartRenderer>());
  }
  ForceRepositionAll(0);
}

void SmartScrollRect::InPlace(const std::function<void()>& show) {
  // All of this is read before `show`, because CalculateGrid stops the movement and returns the
  // content to its start. The pull is kept apart from the resting place, so that the latter can be
  // fitted to the new content's length before the pull is added again.
  const Vec2 pulled = Overhang(), rest = Content()->AnchoredPosition() + pulled, speed = Velocity();
  const int first = _firstIndex;
  show();
  // Cells keep their entries: one that gets another is drawn with its former one for a frame.
  ForceRepositionAll(first + _firstIndexBuffer);
  JumpTo(rest + Overhang(rest - Content()->AnchoredPosition()) - pulled);
  SetVelocity(speed);
}

void SmartScrollRect::RectChanged() {
  if (GetRect().Size() != _arrangedSize) Rearrange();
}

// Remembers the first entry in sight and how far its upper edge lies from the content's anchor,
// then restores that distance in the new layout. With the content at 500 and the entry at -480 the
// distance is 20; if the entry moves to -300, the content goes to 320. When IsScrolled says no,
// the entry and distance of an earlier call still count.
void SmartScrollRect::Rearrange() {
  if (!_makeCell || !Content()) return;
  if (IsScrolled()) {
    _topEntry = FirstSeen(SeenPart());
    _scrolledBelow = Content()->AnchoredPosition().y + GetGridPos(_topEntry).y;
  }
  const int firstIndex = _firstIndex;
  Show(_contentCount, _makeCell, _headers);
  // For entry 0, or when no entry was in sight, the start that Show has gone to is kept.
  if (_topEntry > 0 && MainAxis() == Axis::Vertical) {
    const float kept = _scrolledBelow - GetGridPos(_topEntry).y;
    Content()->SetAnchoredPosition({Content()->AnchoredPosition().x, kept});
    // The new content may be too short for that height.
    PlaceContent(Content()->AnchoredPosition() + Overhang());
    // Cells keep their entries: a card's details close into the one that they came from.
    ForceRepositionAll(firstIndex + _firstIndexBuffer);
    RepositionFromQueue({});
  }
  _fittedAt = ScrollPosition();
}

// A vertical list with room for 3 columns, a screen height of 1000, cells of 100 and gaps of 10
// has 9 fitting rows and 2 spare ones, so 33 cells; with 20 entries it is 20.
void SmartScrollRect::CalculateCapacity(int maxCount) {
  const UiRoot* root = UiRoot::Of(GetObject());
  const Vec2 screen = root ? root->Outermost().GetRect().Size() : Viewport().Size();
  // The padding at the ends scrolls away, so that it makes room for cells.
  const bool vertical = MainAxis() == Axis::Vertical;
  const Vec2 content = Content() ? Content()->Size() : screen;
  const float width = vertical ? content.x - _padding.Along(Axis::Horizontal) : screen.x;
  const float height = vertical ? screen.y : content.y - _padding.Along(Axis::Vertical);
  int columns = Fitting(width, _cellSize.x, _minSpacing.x);
  int rows = Fitting(height, _cellSize.y, _minSpacing.y);
  (vertical ? rows : columns) += kSpareLines;
  _capacity = std::min(maxCount, columns * rows);
}

void SmartScrollRect::CalculateGrid(int contentCount, int startIndex, const Headers& headers) {
  _gridCache.clear();
  _firstIndex = startIndex - _firstIndexBuffer;
  Rect* content = Content();
  if (!content) return;
  StopMovement();
  PinContent();
  const bool vertical = MainAxis() == Axis::Vertical;
  // Only the scrolling axis goes back to the start; the other keeps its place.
  Vec2 start = content->AnchoredPosition();
  (vertical ? start.y : start.x) = vertical ? _anchorResetPos.y : _anchorResetPos.x;
  content->SetAnchoredPosition(start);

  const float around = _padding.Along(Axis::Horizontal);
  const float width = content->Width();
  // A horizontal list is a single row, so every entry is a column. The minimum of 1 keeps the
  // divisions below valid for an empty list.
  _cellCountX =
      vertical ? Fitting(width - around, _cellSize.x, _minSpacing.x) : std::max(contentCount, 1);
  const float needed = (_minSpacing.x + _cellSize.x) * float(_cellCountX) - _minSpacing.x + around;
  _spacing = _minSpacing;
  if (vertical && _cellCountX > 1) {
    // What is left of the width goes into the gaps: 360 holds 3 cells of 100 with gaps of 10,
    // which need 320, so that each of the 2 gaps grows by 20 to 30.
    _spacing.x += std::max(width - needed, 0.f) / float(_cellCountX - 1);
  }

  float y = -_padding.top;
  const auto addSection = [&](int count) {
    LayoutGridsForElements({_padding.left, y}, count, _cellCountX);
    // Rounded up, so that a row that is only partly filled counts: 7 entries in 3 columns make 3
    // rows. The last row has no gap below it.
    const int rows = (count + _cellCountX - 1) / _cellCountX;
    if (rows > 0) y -= (_cellSize.y + _spacing.y) * float(rows) - _spacing.y;
  };
  if (headers.empty()) addSection(contentCount);
  for (auto header = headers.begin(); header != headers.end();) {
    const int key = header->first;
    if (header != headers.begin()) y -= _headerSpacing.y;
    if (header->second) y -= PlaceHeader(*header->second, y);
    y -= _headerSpacing.y;
    ++header;
    // Keys count headers and entries together. With headers at 0 and 6 and 8 entries the sequence
    // ends at 10, so the sections get 6 - 0 - 1 = 5 and 10 - 6 - 1 = 3 entries.
    const int next = header != headers.end() ? header->first : int(headers.size()) + contentCount;
    addSection(std::max(next - key - 1, 0));
  }

  if (vertical) {
    content->SetSize(Axis::Vertical, _padding.bottom - y);
  } else {
    content->SetSize(Axis::Horizontal, needed);
  }
}

// Needs the final `_spacing` and column count, since the header ends where the last column does.
float SmartScrollRect::PlaceHeader(Rect& header, float y) const {
  const float line = (_cellSize.x + _spacing.x) * float(_cellCountX) - _spacing.x;
  header.SetInset(Axis::Horizontal, 0, _padding.left + line);
  // A text in it may have another height with this width.
  const float height = header.Height();
  header.SetInset(Axis::Vertical, -y, height);
  return height;
}

void SmartScrollRect::LayoutGridsForElements(Vec2 sectionStartOffset, int elementCount,
                                             int cellCountX) {
  const Vec2 step = _spacing + _cellSize;
  for (int i = 0; i < elementCount; ++i) {
    // Row by row: entry 7 of a section with 3 columns is in column 1 of row 2. Sections must be
    // added in order, because the position in the cache is the entry's number, with headers left
    // out.
    const Vec2 cell{float(i % cellCountX), -float(i / cellCountX)};
    _gridCache.push_back(sectionStartOffset + step * cell);
  }
}

void SmartScrollRect::RegisterSmartRenderer(SmartRenderer& rend) {
  if (std::ranges::find(_renderers, Ref(rend)) == _renderers.end()) _renderers.emplace_back(rend);
}

// Removing a cell shifts those behind it to other entries, so the run has to be placed again when
// this returns true.
bool SmartScrollRect::DropLostCells() {
  return std::erase_if(_renderers, [](const Ref<SmartRenderer>& cell) {
           return !cell || cell->GetObject().IsDoomed();
         }) > 0;
}

void SmartScrollRect::ForceRepositionAll(int startIndex) {
  DropLostCells();
  _firstIndex = std::max(0, startIndex - _firstIndexBuffer);
  for (size_t i = 0; i < _renderers.size(); ++i) {
    Place(_firstIndex + int(i), _renderers[i]->GetRect());
  }
}

void SmartScrollRect::Place(int cellIndex, Rect& cell) {
  if (!Content()) return;
  const bool exists = cellIndex >= 0 && cellIndex < int(_gridCache.size());
  // A pivot of 0 sends the cell to the left or down, another one to the right or up.
  const auto parked = [](float pivot, float size) {
    return pivot == 0 ? -(size + kParkingDistance) : kParkingDistance;
  };
  const Vec2 pivot = Content()->Pivot();
  const Vec2 corner = exists ? _gridCache[size_t(cellIndex)]
                             : Vec2{parked(pivot.x, _cellSize.x), parked(pivot.y, _cellSize.y)};
  cell.SetAnchors({0, 1}, {0, 1});
  cell.SetSizeDelta(_cellSize);
  // The grid holds upper left corners, while the rect is placed by its pivot: a cell of 100 by 100
  // with its pivot in the middle is moved by (50, -50).
  cell.SetAnchoredPosition(corner + _cellSize * (cell.Pivot() - Vec2{0, 1}));
  if (!exists || !RepositionAction) return;
  Guarded(this, "filling a cell", [&] { RepositionAction(cellIndex, cell); });
}

Box SmartScrollRect::CellBox(int index) const {
  const Vec2 corner = GetGridPos(index);
  return {corner.x, corner.y - _cellSize.y, _cellSize.x, _cellSize.y};
}

// Converts the viewport's corners into the content's space and counts them from its upper left
// corner, as the grid does. A viewport 800 high that has scrolled down by 500 sees y from -1300 to
// -500.
Box SmartScrollRect::SeenPart() const {
  const Box view = Viewport().LocalBox(), content = Content()->LocalBox();
  const Matrix place = Content()->ToWorld().Inverse() * Viewport().ToWorld();
  const Vec2 low = place.Point(Vec3(view.Position())).Flat();
  const Vec2 high = place.Point(Vec3(view.Right(), view.Top())).Flat();
  return {low.x - content.x, low.y - content.Top(), high.x - low.x, high.y - low.y};
}

// Only the main axis counts, and a cell that merely touches the edge isn't seen. Indices outside
// the grid give false, which stops the moving of cells at both ends of the list.
bool SmartScrollRect::IsSeen(int index, const Box& seen) const {
  if (index < 0 || index >= int(_gridCache.size())) return false;
  const Box cell = CellBox(index);
  if (MainAxis() == Axis::Horizontal) return cell.x < seen.Right() && cell.Right() > seen.x;
  return cell.y < seen.Top() && cell.Top() > seen.y;
}

int SmartScrollRect::FirstSeen(const Box& seen) const {
  for (int i = 0; i < int(_gridCache.size()); ++i) {
    if (IsSeen(i, seen)) return i;
  }
  return -1;
}

// A cell changes ends only when it is out of sight itself and the entry next to the run's other
// end is in sight, so no visible cell is taken away.
void SmartScrollRect::RepositionFromQueue(Vec2) {
  if (!Content()) return;
  if (DropLostCells()) ForceRepositionAll(_firstIndex + _firstIndexBuffer);
  const int cells = int(_renderers.size());
  if (cells == 0) return;

  const Box seen = SeenPart();
  const auto isSeen = [&](int index) { return IsSeen(index, seen); };
  bool anySeen = false;
  for (int i = 0; i < cells && !anySeen; ++i) anySeen = isSeen(_firstIndex + i);
  if (!anySeen) {
    // Further than a screen at once: the cells start anew where it has come to.
    const int first = FirstSeen(seen);
    // Only padding or a header may be in sight; the cells then stay where they are.
    if (first < 0) return;
    // Held back near the end, so that no cell is wasted: with 100 entries, 33 cells and entry 90
    // in sight, the run is asked to begin at 67.
    ForceRepositionAll(std::min(first, std::max(int(_gridCache.size()) - cells, 0)));
  }
  while (!isSeen(_firstIndex) && isSeen(_firstIndex + cells)) MoveFirstCellToEnd();
  while (!isSeen(_firstIndex + cells - 1) && isSeen(_firstIndex - 1)) MoveLastCellToStart();
}

// The index goes up before the cell is placed: a run of 33 cells from entry 4 then begins at 5,
// and the moved cell gets 5 + 33 - 1 = 37.
void SmartScrollRect::MoveFirstCellToEnd() {
  std::ranges::rotate(_renderers, _renderers.begin() + 1);
  ++_firstIndex;
  Place(_firstIndex + int(_renderers.size()) - 1, _renderers.back()->GetRect());
}

void SmartScrollRect::MoveLastCellToStart() {
  std::ranges::rotate(_renderers, _renderers.end() - 1);
  --_firstIndex;
  Place(_firstIndex, _renderers.front()->GetRect());
}

void SmartScrollRect::JumpTo(Vec2 place) {
  Content()->SetAnchoredPosition(place);
  // Raised by hand, so that RepositionFromQueue brings the cells along.
  changed.Raise(NormalizedPosition());
}

Vec2 SmartScrollRect::GetGridPos(int index) const {
  return index >= 0 && index < int(_gridCache.size()) ? _gridCache[size_t(index)] : Vec2();
}

Vec2 SmartScrollRect::GetEndOfRowGridPos(int index) const {
  const Vec2 place = GetGridPos(index);
  const int column = int((place.x - _padding.left) / std::max(_cellSize.x, 1.f));
  return {place.x + (_cellSize.x + _spacing.x) * float(_cellCountX - column - 1), place.y};
}

// Stops at the first entry beyond the place, so entries must be sorted along the axis. In 3
// columns with rows at 0, -110 and -220, a y of -150 gives entry 5, the last of the second row. An
// empty grid gives 0.
int SmartScrollRect::GetGridIndex(Vec2 pos, Axis axis) const {
  // Lists go down and to the right, unless their content is pinned to the end that lies there.
  const Vec2 pivot = Content() ? Content()->Pivot() : Vec2();
  const bool rising = axis == Axis::Horizontal ? pivot.x != 1 : pivot.y == 0;
  int last = 0;
  for (int i = 0; i < int(_gridCache.size()); ++i) {
    const Vec2 passed = pos - _gridCache[size_t(i)];
    const float by = axis == Axis::Horizontal ? passed.x : passed.y;
    if (rising ? by < 0 : by > 0) break;
    last = i;
  }
  return last;
}
