#pragma once

#include <string>
#include <string_view>

/// What letters mean to people: which comes first, and which are the same but for their case.
namespace Alphabet {
/// Below 0, 0 or above, in the order of the player's language: "Ärger" stands before "Arm".
int Compare(std::string_view a, std::string_view b);
/// The same in every language, for searching. Wide letters become narrow ones, too.
std::string ToLower(std::string_view text);
/// Japanese and Chinese keyboards also have wide letters, digits and signs: "\uFF21\uFF11" is "A1".
std::string ToNarrow(std::string_view text);
}  // namespace Alphabet
