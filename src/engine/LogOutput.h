#pragma once

#include <string_view>

#include "engine/Log.h"

/// Writes it to the standard error output, marked by its level. Where that can't be written any
/// more, such as after its terminal was closed or on a full disk, the line is lost and the game
/// goes on.
void PrintLogLine(LogLevel level, std::string_view line);
