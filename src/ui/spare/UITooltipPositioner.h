#pragma once

#include "engine/scene/Object.h"

/// Keeps a speech bubble on the screen when it opens near an edge, while its arrow goes on pointing
/// at the same spot.
class UITooltipPositioner : public Component {
 public:
  void Enabled() override;

 private:
  Ref<Rect> _bubbleRectTransform;
  Ref<Rect> _arrowRectTransform;

  BOOST_DESCRIBE_CLASS(UITooltipPositioner, (Component), (), (),
                       (_bubbleRectTransform, _arrowRectTransform))
};
