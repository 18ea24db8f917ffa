#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// A described field of this type takes all members of a JSON object that no other field does, by
/// name and in the order of the file: the states of an `Animator`, the tracks of a clip.
template <class T>
class Rest : public std::vector<std::pair<std::string, T>> {
 public:
  using key_type = std::string;
  using mapped_type = T;

  const T* Find(std::string_view name) const {
    for (const auto& [each, value] : *this) {
      if (each == name) return &value;
    }
    return nullptr;
  }
  /// Made, as the last, when it is missing.
  T& Place(std::string_view name) {
    if (const T* found = Find(name)) return const_cast<T&>(*found);
    return this->emplace_back(std::string(name), T()).second;
  }
};

template <class T>
inline constexpr bool isRest = false;
template <class T>
inline constexpr bool isRest<Rest<T>> = true;
