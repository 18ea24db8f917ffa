#include "engine/draw/Texture.h"

#include <SDL_image.h>
#include <libdeflate.h>
#include <png.h>

#include <atomic>
#include <bit>
#include <cstring>

#include "engine/Log.h"
#include "engine/draw/TextureStore.h"

Pixels::Pixels(int width, int height, Kind kind)
    : kind(kind), width(width), height(height), bytes(size_t(width) * height * BytesPerPixel()) {}

namespace {
std::atomic<Texture::Kept> keptOfPictures = Texture::Kept::Whole;
/// Smaller pictures aren't worth halving.
constexpr int kShortestHalvedSide = 64;

struct FreeSurface {
  void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

// The two loops below take a pixel as one word, and two of its channels at a time. Watched byte by
// byte by the sanitizers they would be most of every test's time.
#define UNWATCHED [[clang::no_sanitize("address", "undefined", "coverage"), gnu::noinline]]
using PixelWord [[gnu::may_alias]] = uint32_t;
constexpr uint32_t kEvenChannels = 0x00FF00FF;
static_assert(std::endian::native == std::endian::little, "alpha is a pixel's highest byte");

UNWATCHED void MultiplyRowByAlpha(PixelWord* pixels, size_t count) {
  for (size_t i = 0; i < count; ++i) {
    const uint32_t alpha = pixels[i] >> 24;
    if (alpha == 255) continue;
    const uint32_t redBlue = (pixels[i] & kEvenChannels) * alpha + 0x00800080;
    const uint32_t green = (pixels[i] >> 8 & 0xFF) * alpha + 0x80;
    pixels[i] = ((redBlue + (redBlue >> 8 & kEvenChannels)) >> 8 & kEvenChannels) |
                ((green + (green >> 8)) & 0xFF00) | alpha << 24;
  }
}

/// `columns`: the left one of the two that make each pixel; `next`: how far right the other is.
UNWATCHED void HalveRows(const PixelWord* upper, const PixelWord* lower, const int* columns,
                         int next, PixelWord* to, int count) {
  for (int x = 0; x < count; ++x) {
    const uint32_t a = upper[columns[x]], b = upper[columns[x] + next];
    const uint32_t c = lower[columns[x]], d = lower[columns[x] + next];
    const uint32_t even = (a & kEvenChannels) + (b & kEvenChannels) + (c & kEvenChannels) +
                          (d & kEvenChannels) + 0x00020002;
    const uint32_t odd = (a >> 8 & kEvenChannels) + (b >> 8 & kEvenChannels) +
                         (c >> 8 & kEvenChannels) + (d >> 8 & kEvenChannels) + 0x00020002;
    to[x] = (even >> 2 & kEvenChannels) | (odd >> 2 & kEvenChannels) << 8;
  }
}
#undef UNWATCHED

void MultiplyByAlpha(Pixels& pixels) {
  if (pixels.kind != Pixels::Kind::Color) return;
  MultiplyRowByAlpha(reinterpret_cast<PixelWord*>(pixels.bytes.data()), pixels.bytes.size() / 4);
}

/// Each pixel is the mean of the four that lie around its middle.
Pixels HalfSize(const Pixels& whole) {
  Pixels half;
  half.width = std::max(whole.width / 2, 1);
  half.height = std::max(whole.height / 2, 1);
  const auto before = [](int place, int halfSide, int side) {
    return std::max((2 * place + 1) * side / (2 * halfSide) - 1, 0);
  };
  std::vector<int> columns(size_t(half.width));
  for (int x = 0; x < half.width; ++x) columns[size_t(x)] = before(x, half.width, whole.width);
  const auto rowOf = [&](int y) { return reinterpret_cast<const PixelWord*>(whole.At(0, y)); };
  // Row by row, as large memory that is cleared first is written twice.
  std::vector<uint8_t> made(size_t(half.width) * 4);
  half.bytes.reserve(made.size() * size_t(half.height));
  for (int y = 0; y < half.height; ++y) {
    const int row = before(y, half.height, whole.height);
    HalveRows(rowOf(row), rowOf(std::min(row + 1, whole.height - 1)), columns.data(),
              whole.width > 1 ? 1 : 0, reinterpret_cast<PixelWord*>(made.data()), half.width);
    half.bytes.insert(half.bytes.end(), made.begin(), made.end());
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

constexpr size_t kPngHeaderEnd = 33;

uint32_t NumberAt(std::span<const uint8_t> file, size_t at) {
  return uint32_t(file[at]) << 24 | file[at + 1] << 16 | file[at + 2] << 8 | file[at + 3];
}

/// The size of a PNG with four bytes to a pixel, without any pixels. None for other files.
std::optional<Pixels> ReadPlainHeader(std::span<const uint8_t> file) {
  constexpr uint32_t kLongestSide = 8192;
  const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
  using namespace std::string_view_literals;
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

/// The baker's own kind of PNG, in a third of the time that the general reader takes: RGBA, and no
/// row depends on another. None for any other, and for a damaged one.
std::optional<Pixels> DecodePlainPng(std::span<const uint8_t> file,
                                     std::vector<uint8_t> memory = {}) {
  std::optional<Pixels> header = ReadPlainHeader(file);
  if (!header) return std::nullopt;
  const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
  std::string packed;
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
  if (!unpacker || libdeflate_zlib_decompress(unpacker.get(), packed.data(), packed.size(), rows,
                                              pixels.bytes.size(), nullptr) != LIBDEFLATE_SUCCESS) {
    return std::nullopt;
  }
  for (size_t y = 0; y < height; ++y) {
    if (rows[y * (rowSize + 1)] != 0) return std::nullopt;
    std::memmove(rows + y * rowSize, rows + y * (rowSize + 1) + 1, rowSize);
  }
  pixels.bytes.resize(rowSize * height);
  return pixels;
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

/// Where pictures are unpacked that are then halved. Getting fresh memory from the system takes
/// longer than unpacking, so it goes from one picture to the next for as long as any is expected.
class SpareMemory {
 public:
  static std::shared_ptr<SpareMemory> Share() {
    static std::weak_ptr<SpareMemory> inUse;
    const std::lock_guard lock(_mutex);
    std::shared_ptr<SpareMemory> spare = inUse.lock();
    if (!spare) inUse = spare = std::make_shared<SpareMemory>();
    return spare;
  }

  std::vector<uint8_t> Take() {
    constexpr size_t kAtlas = 2048 * 2048 * 4;
    std::vector<uint8_t> block;
    const std::lock_guard lock(_mutex);
    if (!_blocks.empty()) {
      block = std::move(_blocks.back());
      _blocks.pop_back();
    }
    block.reserve(kAtlas);  // costs nothing until it is written to
    return block;
  }

  void Give(std::vector<uint8_t> block) {
    const std::lock_guard lock(_mutex);
    _blocks.push_back(std::move(block));
  }

 private:
  static inline std::mutex _mutex;
  std::vector<std::vector<uint8_t>> _blocks;
};

std::span<const uint8_t> BytesOfFile(const std::string& file) {
  return {reinterpret_cast<const uint8_t*>(file.data()), file.size()};
}
}  // namespace

std::optional<Pixels> DecodePicture(std::span<const uint8_t> file, std::string& error) {
  if (auto pixels = DecodePlainPng(file)) return pixels;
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
  if (!texture->_smaller.empty()) texture->_alphas = AlphaMap(texture->_smaller[0]);
  texture->_changes.push_back({0, 0, std::move(pixels)});
  return texture;
}

std::shared_ptr<Texture> Texture::Read(std::string file, std::string name, std::string& error) {
  const std::optional<Pixels> header = ReadPlainHeader(BytesOfFile(file));
  Kept kept = header ? keptOfPictures.load() : Kept::Whole;
  if (kept == Kept::Half && std::min(header->width, header->height) < kShortestHalvedSide)
    kept = Kept::Whole;
  const auto spare = kept == Kept::Half ? SpareMemory::Share() : nullptr;
  std::optional<Pixels> pixels = kept == Kept::Size ? header
                                 : spare ? DecodePlainPng(BytesOfFile(file), spare->Take())
                                         : std::nullopt;
  if (!pixels) pixels = DecodePicture(BytesOfFile(file), error);
  if (!pixels) return nullptr;

  const std::shared_ptr<Texture> texture = Create(*std::move(pixels), std::move(name));
  texture->_kept = kept;
  if (kept != Kept::Whole) texture->_file = std::move(file);
  if (kept == Kept::Size) texture->_changes.clear();
  if (kept == Kept::Half) {
    spare->Give(std::exchange(texture->_changes[0].pixels, std::move(texture->_smaller[0])).bytes);
    texture->_smaller.erase(texture->_smaller.begin());
  }
  return texture;
}

std::shared_ptr<void> Texture::ExpectReading() {
  return SpareMemory::Share();
}

void Texture::Keep(Kept kept) {
  keptOfPictures = kept;
}

void Texture::Restore(bool waits) const {
  if (_kept == Kept::Whole) return;
  if (!_restored.valid()) {
    _restored = std::async(std::launch::async, [file = std::move(_file)] {
      std::string error;
      std::optional<Pixels> pixels = DecodePicture(BytesOfFile(file), error);
      return pixels ? Create(*std::move(pixels), {}) : nullptr;
    });
  }
  if (!waits && _restored.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
  _kept = Kept::Whole;
  const std::shared_ptr<Texture> whole = _restored.get();
  if (!whole) return;
  const std::lock_guard lock(_mutex);
  if (_store && _id) _store->Release(std::exchange(_id, 0));
  _used = {1, 1};
  _alphas = std::move(whole->_alphas);
  _changes = std::move(whole->_changes);
  _smaller = std::move(whole->_smaller);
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
  _alphas = {};
  Change change{x, y, part};
  MultiplyByAlpha(change.pixels);
  const std::lock_guard lock(_mutex);
  // A part that was still to be shown in an earlier window would come before the whole.
  const bool isWhole = part.width == _width && part.height == _height;
  if (isWhole && _smaller.empty()) _changes.clear();
  _changes.push_back(std::move(change));
}
