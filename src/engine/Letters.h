#pragma once

#include <algorithm>
#include <string_view>

// For names in code, templates and markup. What people write is for `Alphabet`.

constexpr char Lower(char c) {
  return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}
/// Whether they differ at most in the size of their letters.
constexpr bool SameLetters(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, Lower, Lower);
}
