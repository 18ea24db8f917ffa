/*
 * Holds ping times in ascending order, so the median is read straight from the middle.
 */
#include "net/PingTimes.h"

#include <algorithm>

#include "engine/Random.h"

void PingTimes::Add(float milliseconds) {
  if (_sorted.size() == kSamples)
    _sorted.erase(_sorted.begin() + Random::Current().Int(0, int(kSamples)));
  _sorted.insert(std::upper_bound(_sorted.begin(), _sorted.end(), milliseconds), milliseconds);
}

float PingTimes::Median() const {
  if (_sorted.empty()) return 0;
  const size_t middle = _sorted.size() / 2;
  // With ten samples, the mean of the fifth and sixth.
  return _sorted.size() % 2 == 1 ? _sorted[middle] : (_sorted[middle - 1] + _sorted[middle]) / 2;
}
