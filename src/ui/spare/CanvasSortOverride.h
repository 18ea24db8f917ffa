#pragma once

#include "engine/scene/Object.h"

/// Sees to it that the UI root beside it sorts by its own layer and order, whoever says otherwise.
class CanvasSortOverride : public Component {
 public:
  void Enabled() override { Override(); }
  void EachFrame() override { Override(); }

 private:
  void Override();

  BOOST_DESCRIBE_CLASS(CanvasSortOverride, (Component), (), (), ())
};
