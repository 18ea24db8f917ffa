#pragma once

#include <string_view>

/// Finds the words that nobody is to be called, even inside others, with letters doubled or
/// replaced by look-alikes, and with spaces between.
bool HasOffensiveWord(std::string_view text);
