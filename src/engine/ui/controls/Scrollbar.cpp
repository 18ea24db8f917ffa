/*
 * Turns a scroll position into anchors for the handle, and a finger's place on the bar back into a
 * position. A drag raises `moved` and leaves the handle alone: the scroll view moves its content
 * and then calls `Show`, which places the handle.
 */
#include "engine/ui/controls/Scrollbar.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"

REGISTER_COMPONENT(Scrollbar);

void Scrollbar::Show(float position, float share) {
  _position = std::clamp(position, 0.f, 1.f);
  _share = std::clamp(share, _smallestShare, 1.f);
  if (!_handle) return;
  // The handle travels over what it leaves free: with a share of 0.25, position 0.5 spans 0.375 to
  // 0.625.
  const float from = _position * (1 - _share);
  if (_direction == Axis::Horizontal) {
    _handle->SetAnchors({from, 0}, {from + _share, 1});
  } else {
    _handle->SetAnchors({0, from}, {1, from + _share});
  }
}

float Scrollbar::PointAlong(const PointerEvent& event) const {
  const Vec2 point = ScreenToLocal(GetRect(), event.position) - GetRect().LocalBox().Position();
  const Vec2 size = GetRect().Size();
  return _direction == Axis::Horizontal ? point.x / size.x : point.y / size.y;
}

void Scrollbar::OnPointerDown(PointerEvent& event) {
  Control::OnPointerDown(event);
  const float on = PointAlong(event) - _position * (1 - _share);
  // Beside the handle: that comes under the finger.
  _grabbedAt = on >= 0 && on <= _share ? on : _share / 2;
  OnDrag(event);
}

void Scrollbar::OnDrag(PointerEvent& event) {
  // A handle that fills the bar has nowhere to go, and 1 - _share would divide by zero.
  if (!Responds() || _share >= 1) return;
  const float position = std::clamp((PointAlong(event) - _grabbedAt) / (1 - _share), 0.f, 1.f);
  if (position != _position) moved.Raise(position);
}
