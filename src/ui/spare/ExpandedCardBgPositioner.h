#pragma once

#include "engine/scene/Object.h"

/// Lets a ground begin within the area above it: that share of its height below the parent's top.
class ExpandedCardBgPositioner : public Component {
 public:
  void Enabled() override { Position(); }
  void RectChanged() override { Position(); }

 private:
  void Position();

  Ref<Rect> _topArea;
  float _percFromTop = 0.72f;

  BOOST_DESCRIBE_CLASS(ExpandedCardBgPositioner, (Component), (), (), (_topArea, _percFromTop))
};
