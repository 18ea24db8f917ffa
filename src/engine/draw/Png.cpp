/*
 * Turns PNG files into RGBA pixels and back. Decoding first tries a quick path that unpacks the
 * whole picture with one libdeflate call; what it turns down goes to libpng's simplified reader,
 * which also supplies the error text. `ReadPngHeader` is the gate to the quick path as well as a
 * call of its own.
 */
#include "engine/draw/Png.h"

#include <libdeflate.h>
#include <png.h>

#include <cstring>

namespace {
// 8 bytes of signature, then the IHDR chunk: length 4, kind 4, data 13, checksum 4.
constexpr size_t kPngHeaderEnd = 33;

// PNG numbers have their highest byte first. The caller makes sure that four bytes are there.
uint32_t NumberAt(std::span<const uint8_t> file, size_t at) {
  return uint32_t(file[at]) << 24 | file[at + 1] << 16 | file[at + 2] << 8 | file[at + 3];
}

/// The baker's own kind of PNG, in a third of the time that the general reader takes: RGBA, and no
/// row depends on another. None for any other, and for a damaged one.
std::optional<Pixels> DecodePlainPng(std::span<const uint8_t> file, std::vector<uint8_t> memory) {
  std::optional<Pixels> header = ReadPngHeader(file);
  if (!header) return std::nullopt;
  const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
  std::string packed;
  // Length, kind and checksum take 12 bytes beside the data, so a chunk with 100 bytes of data is
  // 112 long.
  for (size_t at = kPngHeaderEnd; at + 12 <= text.size(); at += 12 + size_t(NumberAt(file, at))) {
    const std::string_view kind = text.substr(at + 4, 4);
    if (kind == "IDAT") {
      packed += text.substr(at + 8, NumberAt(file, at));
    } else if (kind != "IEND") {
      return std::nullopt;
    }
  }

  // Each row comes behind a byte that names its filter.
  Pixels pixels = *std::move(header);
  const size_t rowSize = size_t(pixels.width) * 4, height = size_t(pixels.height);
  pixels.bytes = std::move(memory);
  pixels.bytes.resize((rowSize + 1) * height);
  const std::unique_ptr<libdeflate_decompressor, void (*)(libdeflate_decompressor*)> unpacker(
      libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
  uint8_t* rows = pixels.bytes.data();
  // Without a place for the real size, libdeflate succeeds only if the data fills the buffer
  // exactly.
  if (!unpacker || libdeflate_zlib_decompress(unpacker.get(), packed.data(), packed.size(), rows,
                                              pixels.bytes.size(), nullptr) != LIBDEFLATE_SUCCESS) {
    return std::nullopt;
  }
  for (size_t y = 0; y < height; ++y) {
    if (rows[y * (rowSize + 1)] != 0) return std::nullopt;
    // Closes the gaps in place: row 2 moves 3 bytes forward. Source and target overlap, and going
    // from the top leaves the rows still to come untouched.
    std::memmove(rows + y * rowSize, rows + y * (rowSize + 1) + 1, rowSize);
  }
  pixels.bytes.resize(rowSize * height);
  return pixels;
}

png_image NewImage() {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  return image;
}
}  // namespace

std::optional<Pixels> ReadPngHeader(std::span<const uint8_t> file) {
  constexpr uint32_t kLongestSide = 8192;
  const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
  using namespace std::string_view_literals;
  // The five bytes are 8 bits a channel, RGBA, and 0 for compression, filter and interlacing. `sv`
  // keeps the zeros, which would end a plain C string.
  if (text.size() < kPngHeaderEnd || !text.starts_with("\x89PNG") ||
      text.substr(24, 5) != "\x08\x06\0\0\0"sv) {
    return std::nullopt;
  }
  const uint32_t width = NumberAt(file, 16), height = NumberAt(file, 20);
  if (width == 0 || height == 0 || width > kLongestSide || height > kLongestSide)
    return std::nullopt;
  Pixels pixels;
  pixels.width = int(width);
  pixels.height = int(height);
  return pixels;
}

std::optional<Pixels> DecodePng(std::span<const uint8_t> file, std::string& error,
                                std::vector<uint8_t> memory) {
  if (auto pixels = DecodePlainPng(file, std::move(memory))) return pixels;
  png_image image = NewImage();
  if (png_image_begin_read_from_memory(&image, file.data(), file.size())) {
    image.format = PNG_FORMAT_RGBA;
    Pixels pixels(int(image.width), int(image.height));
    // A row stride of 0 means tightly packed rows. libpng frees its own state here, on failure
    // too.
    if (png_image_finish_read(&image, nullptr, pixels.bytes.data(), 0, nullptr)) return pixels;
  }
  error = file.empty() ? "the file is empty" : image.message;
  return std::nullopt;
}

std::vector<uint8_t> EncodePng(const Pixels& pixels) {
  if (pixels.kind != Pixels::Kind::Color || pixels.bytes.empty()) return {};
  png_image image = NewImage();
  image.width = uint32_t(pixels.width);
  image.height = uint32_t(pixels.height);
  image.format = PNG_FORMAT_RGBA;
  // Room for the worst case; `size` goes in as the capacity and comes back as the bytes written.
  std::vector<uint8_t> file(PNG_IMAGE_PNG_SIZE_MAX(image));
  size_t size = file.size();
  if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.bytes.data(), 0, nullptr)) {
    return {};
  }
  file.resize(size);
  return file;
}
