/*
 * Moves a number to its target in a straight line as Step is called; a new target is approached
 * from wherever the number is by then.
 */
#pragma once

#include "engine/Math.h"

/// A number on its way to another one, at an even pace.
class Glide {
 public:
  explicit Glide(float value = 0) : _value(value), _target(value) {}

  float Value() const { return _value; }
  float Target() const { return _target; }

  void To(float target, Seconds duration) {
    // Being told the same target every frame must not start the time anew.
    if (target == _target) return;
    _target = target;
    _left = duration;
    if (duration <= 0) _value = target;
  }
  void Step(Seconds delta) {
    if (_value == _target) return;
    // Lands exactly on the target, so that callers may compare with it.
    _value = delta < _left ? Lerp(_value, _target, static_cast<float>(delta / _left)) : _target;
    _left -= delta;
  }

 private:
  float _value;
  float _target;
  Seconds _left = 0;
};
