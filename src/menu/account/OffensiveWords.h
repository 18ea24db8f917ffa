#pragma once

#include <string_view>

/// Finds the words that nobody shall be called, also inside of others, with letters doubled or
/// replaced by look-alikes, and with spaces between.
bool HasOffensiveWord(std::string_view text);
