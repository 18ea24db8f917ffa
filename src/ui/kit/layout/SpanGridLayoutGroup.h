#pragma once

#include "engine/ui/LayoutGroup.h"

/// Says of a child of a `SpanGridLayoutGroup` that it takes more than one cell.
class SpanGridLayoutElement : public Component {
 public:
  int CellSpanX() const { return _cellSpanX; }
  int CellSpanY() const { return _cellSpanY; }
  /// How many cells it takes along an axis. In a grid with a fixed number of lines along that axis
  /// these are all of its cells.
  int GetCellCount(const Grid& layoutController, Axis axis) const;

 private:
  int _cellSpanX = 1;
  int _cellSpanY = 1;

  BOOST_DESCRIBE_CLASS(SpanGridLayoutElement, (Component), (), (), (_cellSpanX, _cellSpanY))
};

/// A grid whose children may be several cells wide. One that fills a whole line may also be higher
/// than a cell: the lines after it give way. The first and the last line are aligned by what they
/// hold, and the last one holds at least two.
class SpanGridLayoutGroup : public Grid {
 public:
  /// Of all children together, as they were last arranged.
  int TotalChildCellCount() const { return _totalChildCellCount; }
  int CellCountX() const { return _cellCountX; }
  int CellCountY() const { return _cellCountY; }

  void SetAllowWidow(bool allow) { Change(_allowWidow, allow); }

  void HorizontalInput() override;
  void VerticalInput() override;
  void HorizontalLayout() override;
  void VerticalLayout() override;

 private:
  struct Child {
    Rect& rect;
    const SpanGridLayoutElement* span;  // null: one cell
  };
  Child At(size_t index) const;
  int CellsOf(const Child& child, Axis axis) const;
  void CountCells();
  void CountLines();
  /// With as many cells in a line as fit: lines are as high as the child that opens them.
  float FlexibleHeight();
  int CellsPerLine() const;
  /// Finds every child's line; the first one may be told to hold fewer cells.
  void FillLines(int inFirstLine);

  /// Otherwise the first line gives one of its cells to a last one that would be alone.
  bool _allowWidow = false;
  int _totalChildCellCount = 0;
  int _cellCountX = 0;
  int _cellCountY = 0;

  struct Spot {
    int line;
    int place;  // its first cell in that line
    int taken;
  };
  std::vector<Spot> _spots;  // by child
  int _firstLineCells = 0, _lastLineCells = 0;

  BOOST_DESCRIBE_CLASS(SpanGridLayoutGroup, (Grid), (SetAllowWidow), (), (_allowWidow))
};
