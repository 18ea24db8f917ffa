#pragma once

#include <vector>

#include "engine/scene/Component.h"

/// Takes a tooltip out of its place, to show it above all else and beside something that may move,
/// never beyond the screen's edge.
class TooltipAnimator : public Component {
 public:
  struct TooltipEvent {
    Ref<Rect> tooltip;
    Ref<Rect> followTarget;
    bool isVisible = false;
  };

  void Enabled() override;
  void EachFrame() override;

 private:
  struct TooltipRecord {
    Ref<Rect> tooltip;
    Ref<Object> OriginalParent;
    Ref<Rect> FollowTarget;
  };

  void OnTooltip(const TooltipEvent& event);

  std::vector<TooltipRecord> _lifted;

  BOOST_DESCRIBE_CLASS(TooltipAnimator, (Component), (), (), ())
};
