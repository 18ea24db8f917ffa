#pragma once

#include "engine/scene/Object.h"

/// Makes a scroll view inside a layout no higher than what it shows. It sits beside the view's
/// `LayoutElement`, whose preferred height is the most that it gets.
class NestedScrollViewResizer : public Component {
 public:
  void Created() override { Run(Resize()); }

 private:
  Task Resize();

  Ref<Rect> _content;

  BOOST_DESCRIBE_CLASS(NestedScrollViewResizer, (Component), (), (), (_content))
};
