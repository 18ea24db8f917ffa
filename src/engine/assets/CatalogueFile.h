#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/assets/Catalogue.h"

/// Reads a `catalogue.json`. Catalogues come from outside: files whose path would leave the
/// content's folder, or that have no proper checksum, are left out with a line in the log. None,
/// with `error`, for a text that isn't a catalogue.
std::optional<Catalogue> ReadCatalogue(std::string_view json, std::string& error);

/// 64 lower-case hexadecimal digits. Files are named by it.
bool IsChecksum(std::string_view text);
