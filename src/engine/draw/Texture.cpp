#include "engine/draw/Texture.h"

#include <SDL_image.h>
#include <png.h>

#include "engine/Log.h"
#include "engine/draw/TextureStore.h"

Pixels::Pixels(int width, int height, Kind kind)
    : kind(kind), width(width), height(height), bytes(size_t(width) * height * BytesPerPixel()) {}

namespace {
struct FreeSurface {
  void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

void MultiplyByAlpha(Pixels& pixels) {
  if (pixels.kind != Pixels::Kind::Color) return;
  for (size_t i = 0; i + 3 < pixels.bytes.size(); i += 4) {
    const uint32_t alpha = pixels.bytes[i + 3];
    if (alpha == 255) continue;
    for (size_t c = i; c < i + 3; ++c) {
      const uint32_t product = pixels.bytes[c] * alpha + 128;
      pixels.bytes[c] = uint8_t((product + (product >> 8)) >> 8);
    }
  }
}

/// Each pixel is the mean of the four that lie around its middle.
Pixels HalfSize(const Pixels& whole) {
  Pixels half(std::max(whole.width / 2, 1), std::max(whole.height / 2, 1));
  const auto before = [](int place, int halfSide, int side) {
    return std::max((2 * place + 1) * side / (2 * halfSide) - 1, 0);
  };
  std::vector<int> columns(size_t(half.width));
  for (int x = 0; x < half.width; ++x) columns[size_t(x)] = before(x, half.width, whole.width) * 4;
  const int next = whole.width > 1 ? 4 : 0;
  for (int y = 0; y < half.height; ++y) {
    const int row = before(y, half.height, whole.height);
    const uint8_t* upper = whole.At(0, row);
    const uint8_t* lower = whole.At(0, std::min(row + 1, whole.height - 1));
    uint8_t* to = half.At(0, y);
    for (const int at : columns) {
      for (int c = at; c < at + 4; ++c) {
        *to++ = uint8_t((upper[c] + upper[c + next] + lower[c] + lower[c + next] + 2) / 4);
      }
    }
  }
  return half;
}

std::vector<Pixels> SmallerSizes(const Pixels& pixels) {
  constexpr int kSizes = 3;  // more would mix neighbours in an atlas
  std::vector<Pixels> smaller;
  if (pixels.kind != Pixels::Kind::Color || pixels.bytes.empty()) return smaller;
  smaller.reserve(kSizes);
  for (const Pixels* last = &pixels; smaller.size() < kSizes && last->width * last->height > 1;) {
    last = &smaller.emplace_back(HalfSize(*last));
  }
  return smaller;
}

std::optional<Pixels> DecodePng(std::span<const uint8_t> file) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return std::nullopt;
  image.format = PNG_FORMAT_RGBA;
  Pixels pixels(int(image.width), int(image.height));
  if (!png_image_finish_read(&image, nullptr, pixels.bytes.data(), 0, nullptr)) return std::nullopt;
  return pixels;
}
}  // namespace

std::optional<Pixels> DecodePicture(std::span<const uint8_t> file, std::string& error) {
  if (auto pixels = DecodePng(file)) return pixels;
  const Surface loaded(IMG_Load_RW(SDL_RWFromConstMem(file.data(), int(file.size())), 1));
  // Whatever the file holds, from palettes to greys.
  const Surface surface(loaded ? SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0)
                               : nullptr);
  if (!surface) {
    error = file.empty() ? "the file is empty" : SDL_GetError();
    return std::nullopt;
  }
  Pixels pixels(surface->w, surface->h);
  const auto* rows = static_cast<const uint8_t*>(surface->pixels);
  for (int y = 0; y < pixels.height; ++y)
    std::copy_n(rows + size_t(y) * surface->pitch, size_t(pixels.width) * 4, pixels.At(0, y));
  return pixels;
}

std::vector<uint8_t> EncodePng(const Pixels& pixels) {
  if (pixels.kind != Pixels::Kind::Color || pixels.bytes.empty()) return {};
  const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(
      const_cast<uint8_t*>(pixels.bytes.data()), pixels.width, pixels.height, 32, pixels.width * 4,
      SDL_PIXELFORMAT_RGBA32));
  std::vector<uint8_t> file(pixels.bytes.size() * 2 + 65536);
  SDL_RWops* out = SDL_RWFromMem(file.data(), int(file.size()));
  const bool written = surface && IMG_SavePNG_RW(surface.get(), out, 0) == 0;
  file.resize(written ? size_t(SDL_RWtell(out)) : 0);
  SDL_RWclose(out);
  return file;
}

std::shared_ptr<Texture> Texture::Create(Pixels pixels, std::string name) {
  std::shared_ptr<Texture> texture(new Texture);
  texture->_width = pixels.width;
  texture->_height = pixels.height;
  texture->_kind = pixels.kind;
  texture->_name = std::move(name);
  MultiplyByAlpha(pixels);
  // Drivers would take their time over it while a frame waits.
  texture->_smaller = SmallerSizes(pixels);
  texture->_changes.push_back({0, 0, std::move(pixels)});
  return texture;
}

Texture::~Texture() {
  if (_store && _id) _store->Release(_id);
}

void Texture::Update(int x, int y, const Pixels& part) {
  if (part.kind != _kind || x < 0 || y < 0 || part.width > _width - x ||
      part.height > _height - y) {
    LogError("{} x {} pixels at {}, {} don't fit into the picture {}", part.width, part.height, x,
             y, _name);
    return;
  }
  Change change{x, y, part};
  MultiplyByAlpha(change.pixels);
  const std::lock_guard lock(_mutex);
  _changes.push_back(std::move(change));
}
