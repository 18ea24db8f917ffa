#pragma once

#include <algorithm>
#include <string>
#include <vector>

/// A named group of values, such as the abilities that players know as "Bloom". It compares as
/// equal to any of its elements, and to any group that shares one with it.
template <class T>
struct ComparableList {
  std::vector<T> Contents;
  std::string Name;

  /// 0, or else -1.
  int CompareTo(const T& element) const {
    return std::find(Contents.begin(), Contents.end(), element) != Contents.end() ? 0 : -1;
  }
  int CompareTo(const ComparableList& other) const {
    const auto shared = std::find_first_of(Contents.begin(), Contents.end(), other.Contents.begin(),
                                           other.Contents.end());
    return shared != Contents.end() ? 0 : -1;
  }
  const std::string& ToString() const { return Name; }
  /// The same group, not only a similar one.
  bool operator==(const ComparableList&) const = default;
};
