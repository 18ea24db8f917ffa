#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

/// A whole small file, or none when it can't be read.
std::optional<std::string> ReadWholeFile(const std::filesystem::path& file);

/// The same for what its owner would lose if it were written anew: none only when there is no such
/// file. Throws when there is one that can't be read, such as another user's.
std::optional<std::string> ReadWholeFileIfThere(const std::filesystem::path& file);

/// Replaces a file such that at any moment, even after a kill or a power cut, either the old or the
/// new one is there, whole. Creates its folder; only this user can read it. False, with `error` and
/// the old file untouched, when that fails.
bool ReplaceFile(const std::filesystem::path& file, std::string_view bytes, std::string& error);
