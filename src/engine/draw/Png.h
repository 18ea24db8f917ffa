#pragma once

#include <span>

#include "engine/draw/Texture.h"

// Pictures as PNG files. From any thread.

/// `error` says what is wrong with a file that can't be read. The pixels may take over `memory`.
std::optional<Pixels> DecodePng(std::span<const uint8_t> file, std::string& error,
                                std::vector<uint8_t> memory = {});
/// The picture's size, without any pixels. None for a file that doesn't have four bytes to a pixel.
std::optional<Pixels> ReadPngHeader(std::span<const uint8_t> file);
/// The file's bytes; empty when they can't be encoded.
std::vector<uint8_t> EncodePng(const Pixels& pixels);
