#pragma once

#include "engine/scene/Object.h"

class Grid;

/// Shrinks the cells of the `Grid` beside it until all of its children fit in. They are never
/// larger than the grid's own setting.
class GridLayoutFlexSizing : public Component {
 public:
  void Created() override;
  void AfterFrame() override;

 private:
  Ref<Grid> _layout;
  Vec2 _desiredSize;
  Vec2 _desiredSpacing;

  BOOST_DESCRIBE_CLASS(GridLayoutFlexSizing, (Component), (), (), ())
};
