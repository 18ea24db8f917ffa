#pragma once

#include <algorithm>
#include <string>
#include <string_view>

// For names in code, templates and markup. What people write is for `Alphabet`.

constexpr char Lower(char c) {
  return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}
inline std::string InLowerCase(std::string text) {
  std::ranges::transform(text, text.begin(), Lower);
  return text;
}
/// Whether they differ at most in upper and lower case.
constexpr bool SameLetters(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, Lower, Lower);
}
