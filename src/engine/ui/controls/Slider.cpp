/*
 * Turns a finger's place on a track into a value, and a value into anchors for the handles and the
 * fill. A press calls `Grab` and then `Drag`, later movement just `Drag`. Both sliders pass their
 * values through `Fitting` and place their parts before `changed` is raised. A new range, or being
 * switched on, refits the values silently.
 */
#include "engine/ui/controls/Slider.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"

REGISTER_COMPONENT(Slider);
REGISTER_COMPONENT(RangeSlider);

void Track::SetRange(float min, float max) {
  _min = min;
  _max = max;
  Refit();
}

void Track::SetWholeNumbers(bool whole) {
  _wholeNumbers = whole;
  Refit();
}

void Track::Enabled() {
  Control::Enabled();
  Refit();
}

void Track::OnPointerDown(PointerEvent& event) {
  Control::OnPointerDown(event);
  if (!Responds()) return;
  Grab(ValueAt(event));
  Drag(ValueAt(event));
}

void Track::OnDrag(PointerEvent& event) {
  if (Responds()) Drag(ValueAt(event));
}

float Track::Fitting(float value) const {
  if (!IsActiveAndEnabled()) return value;
  if (_wholeNumbers) value = std::nearbyint(value);
  // The ends are sorted because a range may run backwards: from 10 to 0, the value 2.5 stays, and
  // `ShareOf` puts it at 0.75.
  return std::clamp(value, std::min(_min, _max), std::max(_min, _max));
}

float Track::ShareOf(float value) const {
  return _max == _min ? 0 : (value - _min) / (_max - _min);
}

float Track::ValueAt(const PointerEvent& event) const {
  const Vec2 point = ScreenToLocal(GetRect(), event.position) - GetRect().LocalBox().Position();
  const Vec2 size = GetRect().Size();
  const float along = _direction == Axis::Horizontal ? point.x : point.y;
  const float length = _direction == Axis::Horizontal ? size.x : size.y;
  return length > 0 ? Lerp(_min, _max, std::clamp(along / length, 0.f, 1.f)) : _min;
}

void Track::PlaceHandle(const Ref<Rect>& handle, float value) const {
  if (!handle) return;
  const float share = ShareOf(value);
  if (_direction == Axis::Horizontal) {
    handle->SetAnchors({share, handle->AnchorMin().y}, {share, handle->AnchorMax().y});
  } else {
    handle->SetAnchors({handle->AnchorMin().x, share}, {handle->AnchorMax().x, share});
  }
}

void Track::PlaceFill(const Ref<Rect>& fill, float from, float to) const {
  if (!fill) return;
  const float low = ShareOf(from), high = ShareOf(to);
  if (_direction == Axis::Horizontal) {
    fill->SetAnchors({low, fill->AnchorMin().y}, {high, fill->AnchorMax().y});
  } else {
    fill->SetAnchors({fill->AnchorMin().x, low}, {fill->AnchorMax().x, high});
  }
}

void Slider::SetValue(float value) {
  const float before = _value;
  SetValueSilently(value);
  // Compared after fitting: on a track of whole numbers that stands at 3, a drag to 3.2 raises
  // nothing.
  if (_value != before) changed.Raise(_value);
}

void Slider::SetValueSilently(float value) {
  _value = Fitting(value);
  PlaceHandle(_handle, _value);
  PlaceFill(_fill, Min(), _value);
}

void RangeSlider::SetValues(float low, float high) {
  const float lowBefore = _low, highBefore = _high;
  SetValuesSilently(low, high);
  if (_low != lowBefore || _high != highBefore) changed.Raise(_low, _high);
}

void RangeSlider::SetValuesSilently(float low, float high) {
  _low = Fitting(std::min(low, high));
  _high = Fitting(std::max(low, high));
  PlaceHandle(_lowHandle, _low);
  PlaceHandle(_highHandle, _high);
  PlaceFill(_fill, _low, _high);
}

void RangeSlider::Grab(float value) {
  // With handles at 2 and 8, a press at 6 takes the high one, 2 away against 4; a tie goes to the
  // low one.
  _movesHigh = std::abs(value - _high) < std::abs(value - _low);
  _undecided = _low == _high;
}

void RangeSlider::Drag(float value) {
  // Of two handles in one place, the finger takes the one that can follow it.
  if (_undecided && Fitting(value) != _low) {
    // With both at 5 on whole numbers, 5.3 still fits to 5 and decides nothing; 5.6 fits to 6 and
    // takes the high handle.
    _movesHigh = value > _low;
    _undecided = false;
  }
  if (_movesHigh) {
    // Stops at the other handle; otherwise `SetValues` would sort the pair and shift that one too.
    SetValues(_low, std::max(value, _low));
  } else {
    SetValues(std::min(value, _high), _high);
  }
}
