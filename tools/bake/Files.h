#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

std::string Sha256(std::string_view bytes);

/// Fills a file beside the real one and then puts it in its place, so that nobody ever sees half of
/// it. Makes the folders on the way.
void Replace(const std::filesystem::path& file,
             const std::function<void(const std::filesystem::path& aside)>& fill);
/// The same with a text; leaves alone a file that already holds it.
void ReplaceText(const std::filesystem::path& file, std::string_view text);
