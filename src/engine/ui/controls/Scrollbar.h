#pragma once

#include "engine/ui/controls/Control.h"

/// Shows which part of a scroll view's content is seen, and moves it. The handle lies in the bar's
/// rectangle.
class Scrollbar : public Control, public DragHandler {
 public:
  void SetHandle(Ref<Rect> handle) { _handle = handle; }
  /// `position` is the normalised one, `share` the part of the content that fits into the view.
  void Show(float position, float share);
  /// The player moved the handle to this normalised position.
  Event<float> moved;

  void OnPointerDown(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;

 private:
  float PointAlong(const PointerEvent& event) const;

  Axis _direction = Axis::Vertical;
  Ref<Rect> _handle;
  float _smallestShare = 0.1f;

  float _position = 1;
  float _share = 1;
  float _grabbedAt = 0;  // on the handle, 0 to 1 of the bar

  BOOST_DESCRIBE_CLASS(Scrollbar, (Control), (moved), (), (_direction, _handle, _smallestShare))
};
