/*
 * Keeps a running sum, so a sample costs the same however wide the window is. With a window of 2,
 * the samples 1, 3 and 8 leave 12 - 1 = 11, a mean of 5.5.
 */
#pragma once

#include <algorithm>
#include <deque>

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
