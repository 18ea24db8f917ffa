#pragma once

#include "engine/ui/controls/Control.h"

/// What sliders have in common: a track with values from a minimum to a maximum.
class Track : public Control, public DragHandler {
 public:
  float Min() const { return _min; }
  float Max() const { return _max; }
  void SetRange(float min, float max);
  void SetWholeNumbers(bool whole);

  void OnPointerDown(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void Enabled() override;

 protected:
  /// Into the range, and to a whole number where only those count. Until the track is on, its range
  /// may still be to come: then every value fits.
  float Fitting(float value) const;
  /// 0 to 1 along the track.
  float ShareOf(float value) const;
  void PlaceHandle(const Ref<Rect>& handle, float value) const;
  void PlaceFill(const Ref<Rect>& fill, float from, float to) const;

  /// A finger came down at this value; `Drag` follows at once and with each movement.
  virtual void Grab(float value) {}
  virtual void Drag(float value) = 0;
  /// Brings the values into a new range, and the parts to their places.
  virtual void Refit() = 0;

 private:
  float ValueAt(const PointerEvent& event) const;

  float _min = 0;
  float _max = 1;
  bool _wholeNumbers = false;
  Axis _direction = Axis::Horizontal;

  BOOST_DESCRIBE_CLASS(Track, (Control), (), (), (_min, _max, _wholeNumbers, _direction))
};

/// One value on a track: to the right and upwards is more.
class Slider : public Track {
 public:
  float Value() const { return _value; }
  /// Tells nobody when it is so already.
  void SetValue(float value);
  void SetValueSilently(float value);
  Event<float> changed;

 private:
  void Drag(float value) override { SetValue(value); }
  void Refit() override { SetValueSilently(_value); }

  float _value = 0;
  // They are hung on the track at their share of its length.
  Ref<Rect> _fill = MayBeMissing;
  Ref<Rect> _handle = MayBeMissing;

  BOOST_DESCRIBE_CLASS(Slider, (Track), (changed, SetValue), (), (_value, _fill, _handle))
};

/// A part of a track between two handles.
class RangeSlider : public Track {
 public:
  float Low() const { return _low; }
  float High() const { return _high; }
  void SetValues(float low, float high);
  void SetValuesSilently(float low, float high);
  Event<float, float> changed;

 private:
  void Grab(float value) override;
  void Drag(float value) override;
  void Refit() override { SetValuesSilently(_low, _high); }

  float _low = 0;
  float _high = 1;
  Ref<Rect> _fill = MayBeMissing;
  Ref<Rect> _lowHandle = MayBeMissing;
  Ref<Rect> _highHandle = MayBeMissing;
  bool _movesHigh = false;
  bool _undecided = false;

  BOOST_DESCRIBE_CLASS(RangeSlider, (Track), (changed), (),
                       (_low, _high, _fill, _lowHandle, _highHandle))
};
