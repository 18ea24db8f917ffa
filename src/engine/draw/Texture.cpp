#include "engine/draw/Texture.h"

#include <atomic>
#include <bit>
#include <cstring>

#include "engine/Log.h"
#include "engine/draw/Png.h"
#include "engine/draw/TextureStore.h"

Pixels::Pixels(int width, int height, Kind kind)
    : kind(kind), width(width), height(height), bytes(size_t(width) * height * BytesPerPixel()) {}

namespace {
std::atomic<Texture::Kept> keptOfPictures = Texture::Kept::Whole;
/// Smaller pictures aren't worth halving.
constexpr int kShortestHalvedSide = 64;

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
  // Row by row, because large memory that is cleared first is written twice.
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
  const std::optional<Pixels> header = ReadPngHeader(BytesOfFile(file));
  Kept kept = header ? keptOfPictures.load() : Kept::Whole;
  if (kept == Kept::Half && std::min(header->width, header->height) < kShortestHalvedSide)
    kept = Kept::Whole;
  const auto spare = kept == Kept::Half ? SpareMemory::Share() : nullptr;
  std::vector<uint8_t> memory = spare ? spare->Take() : std::vector<uint8_t>();
  std::optional<Pixels> pixels =
      kept == Kept::Size ? header : DecodePng(BytesOfFile(file), error, std::move(memory));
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
      std::optional<Pixels> pixels = DecodePng(BytesOfFile(file), error);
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
