#pragma once

#include "engine/scene/Object.h"

/// Marks a cell that stands in the scroll view around it from the start, or was made by hand: it
/// takes its place there by itself.
class SmartScrollRectElement : public Component {
 public:
  void Created() override;

 private:
  BOOST_DESCRIBE_CLASS(SmartScrollRectElement, (Component), (), (), ())
};
