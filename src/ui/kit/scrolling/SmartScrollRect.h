#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/controls/ScrollView.h"

class SmartRenderer;

/// A grid of any length that costs as much as one screen of it. A screenful of cells goes along
/// with the finger: what leaves at one end comes in at the other and is filled with what belongs
/// there.
///
///     _grid->RepositionAction = [this](int index, Rect& cell) {
///       cell.Get<CardCell>()->Show(_cards[size_t(index)]);
///     };
///     _grid->Show(int(_cards.size()), [this](Rect& content) -> Component& {
///       return Spawn(_cellTemplate, content);
///     });
///
/// Places are points of the content, counted from its upper left corner, y upwards: rows go down to
/// ever lower ones. A view whose entries aren't a grid derives, fills `_gridCache` itself and
/// overrides `CellBox` and `Place`.
class SmartScrollRect : public ScrollView {
 public:
  /// What stands above sections, by its place in the sequence of all headers and entries: a header
  /// at 0 with five entries is followed by the next one at 6.
  using Headers = std::map<int, Ref<Rect>>;
  using MakeCell = std::function<Component&(Rect& content)>;

  /// Fills a cell with an entry, whenever it is given another one or the data has changed.
  std::function<void(int cellIndex, Rect& cell)> RepositionAction;

  /// Lays the entries out from the start and fills the cells; those that are missing are made. Say
  /// it again whenever the data has changed. When the view gets another size it arranges itself.
  void Show(int contentCount, MakeCell makeCell, Headers headers = {});
  /// For data that change under the player's eyes: `show` calls `Show`, and he stays where he has
  /// scrolled to, even while he flings or pulls the list.
  void InPlace(const std::function<void()>& show);

  // The steps of `Show`, for views that make the cells in a way of their own.

  /// How many cells are needed: what fits onto the screen and two lines more, or all entries.
  void CalculateCapacity(int maxCount);
  void SetCapacity(int capacity) { _capacity = capacity; }
  int Capacity() const { return _capacity; }
  /// Computes the place of every entry, places the headers and scrolls to the start.
  void CalculateGrid(int contentCount, int startIndex, const Headers& headers = {});
  /// Adds a cell. A `SmartScrollRectElement` on it does that by itself.
  void RegisterSmartRenderer(SmartRenderer& rend);
  /// Fills all cells, beginning with this entry.
  virtual void ForceRepositionAll(int startIndex);
  /// Gives an entry to a cell. One that doesn't exist parks the cell out of sight.
  virtual void Place(int cellIndex, Rect& cell);

  /// Shows this place of the content at once, as `AnchoredPosition` says it. After `Show` the view
  /// itself would see no movement.
  void JumpTo(Vec2 place);
  /// After other settings: the same entries again, with what the player has scrolled to on top.
  void Rearrange();

  /// Of an entry's upper left corner; the content's own corner for one that doesn't exist.
  Vec2 GetGridPos(int index) const;
  /// Of the last column, in the row of an entry.
  Vec2 GetEndOfRowGridPos(int index) const;
  /// The last entry that begins before a place of the content.
  int GetGridIndex(Vec2 pos, Axis axis) const;

  // The settings hold from the next `Show` on.

  const Padding& GetPadding() const { return _padding; }
  void SetPadding(Padding padding) { _padding = padding; }
  Vec2 CellSize() const { return _cellSize; }
  void SetCellSize(Vec2 size) { _cellSize = size; }
  /// The gaps as they came out: columns spread over the width.
  Vec2 Spacing() const { return _spacing; }
  /// The entry in the first cell.
  int FirstIndex() const { return _firstIndex; }
  /// Columns.
  int CellCountX() const { return _cellCountX; }
  /// A list that may not scroll for a while is still a vertical one.
  Axis MainAxis() const {
    return ScrollsHorizontally() && !ScrollsVertically() ? Axis::Horizontal : Axis::Vertical;
  }

  void Created() override;
  void RectChanged() override;

 protected:
  virtual void LayoutGridsForElements(Vec2 sectionStartOffset, int elementCount, int cellCountX);
  /// Sends the cells after what is seen, with the normalised place that was scrolled to.
  virtual void RepositionFromQueue(Vec2 newValue);
  /// Where an entry's cell lies.
  virtual Box CellBox(int index) const;

  Padding _padding;
  Vec2 _minSpacing;
  Vec2 _cellSize{100, 100};
  /// Where the content begins, along the axis that scrolls.
  Vec2 _anchorResetPos;
  /// Above and below headers; only y counts.
  Vec2 _headerSpacing;
  /// How many entries before the one that it is given the run of cells begins.
  int _firstIndexBuffer = 0;

  std::vector<Vec2> _gridCache;  // by entry
  Vec2 _spacing;
  std::vector<Ref<SmartRenderer>> _renderers;  // the first one shows `_firstIndex`, and so on
  int _firstIndex = 0;
  int _capacity = 0;
  int _cellCountX = 0;

 private:
  /// Puts it at that height, as wide as a line of cells; gives its own height.
  float PlaceHeader(Rect& header, float y) const;
  bool DropLostCells();
  /// The part of the content that the viewport shows.
  Box SeenPart() const;
  int FirstSeen(const Box& seen) const;
  bool IsSeen(int index, const Box& seen) const;
  void MoveFirstCellToEnd();
  void MoveLastCellToStart();

  // What `Show` was told.
  int _contentCount = 0;
  MakeCell _makeCell;
  Headers _headers;
  Vec2 _arrangedSize;

  // What the player has scrolled to.
  int _topEntry = 0;
  float _scrolledBelow = 0;  // its upper edge

  BOOST_DESCRIBE_CLASS(SmartScrollRect, (ScrollView), (),
                       (_padding, _minSpacing, _cellSize, _anchorResetPos, _headerSpacing,
                        _firstIndexBuffer),
                       ())
};
