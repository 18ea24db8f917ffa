#pragma once

#include <algorithm>
#include <deque>

#include "engine/motion/Ease.h"

/// The mean of the latest samples.
class MovingAverage {
 public:
  explicit MovingAverage(int windowSize = 16) : _windowSize(size_t(std::max(windowSize, 1))) {}

  void ComputeAverage(double sample) {
    _sampleAccumulator += _samples.emplace_back(sample);
    if (_samples.size() <= _windowSize) return;
    _sampleAccumulator -= _samples.front();
    _samples.pop_front();
  }
  /// 0 before the first sample.
  double Average() const {
    return _samples.empty() ? 0 : _sampleAccumulator / double(_samples.size());
  }

 private:
  std::deque<double> _samples;
  size_t _windowSize;
  double _sampleAccumulator = 0;
};

/// How a bar follows its value: it speeds up and slows down, and never swings past it.
struct SmoothingParameters {
  float SmoothTime = 0.5f;
  float MaxSpeed = 100;
  float CurrentVelocity = 0;

  /// What is shown a frame of `delta` later.
  float Step(float shown, float target, Seconds delta) {
    return SmoothDamp(shown, target, CurrentVelocity, SmoothTime, delta, MaxSpeed);
  }
};
