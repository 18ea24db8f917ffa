#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>

/// Fills the buffer from the system's cryptographically strong source.
void SecureRandom(std::span<uint8_t> buffer);

/// A random GUID, such as "0f8fad5b-d9cb-469f-a165-70867728950e".
std::string NewGuid();

/// 64 lower-case hexadecimal digits.
std::string Sha256(std::string_view bytes);
/// None when the file can't be read.
std::optional<std::string> Sha256OfFile(const std::filesystem::path& file);

/// The raw 32 bytes that only somebody who knows the key can make.
std::string HmacSha256(std::string_view key, std::string_view bytes);
/// Whether both are equal, without giving away by the time it takes where they differ.
bool EqualSecrets(std::string_view a, std::string_view b);

/// The variant for URLs, without padding. None for text that isn't such.
std::string ToBase64Url(std::string_view bytes);
std::optional<std::string> FromBase64Url(std::string_view text);
