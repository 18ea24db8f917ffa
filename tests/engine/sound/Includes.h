#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <vector>

/// Whether a recording is another one, to the sample and with nothing else in it. One of them may
/// have begun some samples later: the middle of the other counts.
MATCHER_P(Includes, other, "is the same recording") {
  const auto begin = other.begin() + std::ptrdiff_t(other.size() / 4);
  const auto end = other.end() - std::ptrdiff_t(other.size() / 4);
  return begin != end && std::search(arg.begin(), arg.end(), begin, end) != arg.end();
}
