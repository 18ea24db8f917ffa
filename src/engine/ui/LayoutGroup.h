#pragma once

#include <vector>

#include "engine/scene/LayoutController.h"
#include "engine/ui/LayoutItem.h"

/// What a group leaves free along its edges.
struct Padding {
  float left = 0, right = 0, top = 0, bottom = 0;

  constexpr float Before(Axis axis) const { return axis == Axis::Horizontal ? left : top; }
  constexpr float Along(Axis axis) const {
    return axis == Axis::Horizontal ? left + right : top + bottom;
  }
  constexpr bool operator==(const Padding&) const = default;
  BOOST_DESCRIBE_CLASS(Padding, (), (left, right, top, bottom), (), ())
};

/// Where things stand in a space that is larger than they are.
enum class Alignment {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight,
};
BOOST_DESCRIBE_ENUM(Alignment, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter,
                    MiddleRight, LowerLeft, LowerCenter, LowerRight)

/// The base of what arranges the objects directly below it: `Row`, `Column`, `Grid`, and groups of
/// the game's own, which override the passes that they do differently. Positions count from the
/// left and the top edge.
class LayoutGroup : public Component, public LayoutItem, public LayoutController {
 public:
  const Padding& GetPadding() const { return _padding; }
  void SetPadding(Padding padding);
  void SetAlignment(Alignment alignment);

  SizeWish Wish(Axis axis) const override { return _wishes[size_t(axis)]; }
  /// Gathers the children that take part. Overrides call it first.
  void HorizontalInput() override;
  void Disabled() override;

 protected:
  /// Those that are active and don't ignore layouts, in order.
  const std::vector<Rect*>& LayoutChildren() const { return _children; }
  void SetWish(Axis axis, SizeWish wish) { _wishes[size_t(axis)] = wish; }

  /// 0 at the left or top, 0.5 in the middle, 1 at the right or bottom.
  float AlignmentAlong(Axis axis) const;
  /// Where a block of this size begins, by the alignment.
  float StartOffset(Axis axis, float size) const;
  void Place(Rect& child, Axis axis, float position, float size);

  /// A setting of the group: stored, and the layout is due.
  template <class T>
  void Change(T& setting, const T& value) {
    if (setting == value) return;
    setting = value;
    GetRect().LayoutChanged();
  }

 private:
  Padding _padding;
  Alignment _alignment = Alignment::UpperLeft;
  SizeWish _wishes[2];
  std::vector<Rect*> _children;

  BOOST_DESCRIBE_CLASS(LayoutGroup, (Component), (SetPadding, SetAlignment), (),
                       (_padding, _alignment))
};

/// What rows and columns have in common.
class Line : public LayoutGroup {
 public:
  float Spacing() const { return _spacing; }
  void SetSpacing(float spacing) { Change(_spacing, spacing); }
  /// Children get the size that they want. Otherwise they keep their own.
  void SetFitWidth(bool fit) { Change(_fitWidth, fit); }
  void SetFitHeight(bool fit) { Change(_fitHeight, fit); }
  /// Children share the room that is left, even those that don't ask for it.
  void SetStretchWidth(bool stretch) { Change(_stretchWidth, stretch); }
  void SetStretchHeight(bool stretch) { Change(_stretchHeight, stretch); }

  void HorizontalInput() override;
  void VerticalInput() override { Gather(Axis::Vertical); }
  void HorizontalLayout() override { Arrange(Axis::Horizontal); }
  void VerticalLayout() override { Arrange(Axis::Vertical); }

 protected:
  virtual Axis Direction() const = 0;

 private:
  /// Whether the child gets the size that it wants. One that takes it by itself does so only later.
  bool Fits(const Rect& child, Axis axis) const;
  SizeWish WishOfChild(const Rect& child, Axis axis) const;
  void Gather(Axis axis);
  void Arrange(Axis axis);

  float _spacing = 0;
  bool _fitWidth = false, _fitHeight = false;
  bool _stretchWidth = false, _stretchHeight = false;

  BOOST_DESCRIBE_CLASS(Line, (LayoutGroup),
                       (SetSpacing, SetFitWidth, SetFitHeight, SetStretchWidth, SetStretchHeight),
                       (), (_spacing, _fitWidth, _fitHeight, _stretchWidth, _stretchHeight))
};

/// Its children side by side.
class Row : public Line {
  Axis Direction() const override { return Axis::Horizontal; }
  BOOST_DESCRIBE_CLASS(Row, (Line), (), (), ())
};

/// Its children one below the other.
class Column : public Line {
  Axis Direction() const override { return Axis::Vertical; }
  BOOST_DESCRIBE_CLASS(Column, (Line), (), (), ())
};

/// Its children in cells of one size, line after line.
class Grid : public LayoutGroup {
 public:
  enum class Corner { UpperLeft = 0, UpperRight = 1, LowerLeft = 2, LowerRight = 3 };
  /// How many cells stand in a line: as many as fit, or a fixed number of columns or rows.
  enum class Constraint { Flexible = 0, FixedColumnCount = 1, FixedRowCount = 2 };

  Vec2 CellSize() const { return _cellSize; }
  Vec2 Spacing() const { return _spacing; }
  Corner StartCorner() const { return _startCorner; }
  Axis StartAxis() const { return _startAxis; }
  Constraint GetConstraint() const { return _constraint; }
  int ConstraintCount() const { return _constraintCount; }
  void SetCellSize(Vec2 size) { Change(_cellSize, size); }
  void SetSpacing(Vec2 spacing) { Change(_spacing, spacing); }
  void SetStartCorner(Corner corner) { Change(_startCorner, corner); }
  void SetStartAxis(Axis axis) { Change(_startAxis, axis); }
  void SetConstraint(Constraint constraint) { Change(_constraint, constraint); }
  void SetConstraintCount(int count) { Change(_constraintCount, std::max(count, 1)); }

  void HorizontalInput() override;
  void VerticalInput() override;
  void HorizontalLayout() override;
  void VerticalLayout() override;

 protected:
  /// As many cells as fit into the rectangle along the axis, at least one.
  int FittingCells(Axis axis) const;
  /// What this many cells and the gaps between them take.
  float BlockSize(Axis axis, int cells) const;

 private:
  Vec2 _cellSize{100, 100};
  Vec2 _spacing;
  Corner _startCorner = Corner::UpperLeft;
  Axis _startAxis = Axis::Horizontal;
  Constraint _constraint = Constraint::Flexible;
  int _constraintCount = 2;

  BOOST_DESCRIBE_NESTED_ENUM(Corner, UpperLeft, UpperRight, LowerLeft, LowerRight)
  BOOST_DESCRIBE_NESTED_ENUM(Constraint, Flexible, FixedColumnCount, FixedRowCount)
  BOOST_DESCRIBE_CLASS(
      Grid, (LayoutGroup),
      (SetCellSize, SetSpacing, SetStartCorner, SetStartAxis, SetConstraint, SetConstraintCount),
      (), (_cellSize, _spacing, _startCorner, _startAxis, _constraint, _constraintCount))
};
