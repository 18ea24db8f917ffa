#pragma once

#include <vector>

/// How long the server takes to answer: the median of some recent answers. Each new one takes the
/// place of a random one, so that old times fade away slowly.
class PingTimes {
 public:
  void Add(float milliseconds);
  float Median() const;

 private:
  static constexpr size_t kSamples = 11;

  std::vector<float> _sorted;
};
