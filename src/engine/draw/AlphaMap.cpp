/*
 * Sums up the alpha of a half-size picture in blocks of 4 by 4 pixels, two bits each, and answers
 * for any part of the texture by joining the bits of the blocks it touches. The constructor fills
 * the blocks row by row and then asks for the whole; as `_whole` is still `Mixed` then, that first
 * question really looks at them.
 */
#include "engine/draw/AlphaMap.h"

#include "engine/draw/Texture.h"

namespace {
constexpr int kAlphaBlock = 4;

// Watched byte by byte by the sanitizers, this would be much of every test's time.
[[clang::no_sanitize("address", "undefined", "coverage"), gnu::noinline]] void NoteAlphas(
    const uint8_t* row, int width, uint8_t* blocks) {
  for (int x = 0; x < width; x += kAlphaBlock) {
    // An alpha of 128 sets both bits, and bits once set by one row stay for the next.
    uint8_t all = 255, any = 0;
    for (int i = x; i < x + kAlphaBlock && i < width; ++i) {
      all &= row[4 * i + 3];
      any |= row[4 * i + 3];
    }
    *blocks++ |= (any != 0 ? AlphaMap::Solid : 0) | (all != 255 ? AlphaMap::Clear : 0);
  }
}
}  // namespace

AlphaMap::AlphaMap(const Pixels& half)
    : _columns((half.width + kAlphaBlock - 1) / kAlphaBlock),
      _rows((half.height + kAlphaBlock - 1) / kAlphaBlock),
      _blocksPerSide(Vec2{float(half.width), float(half.height)} / kAlphaBlock),
      _blocks(size_t(_columns) * _rows) {
  for (int y = 0; y < half.height; ++y)
    NoteAlphas(half.At(0, y), half.width, &_blocks[size_t(y / kAlphaBlock) * _columns]);
  _whole = Within({0, 0}, {1, 1});
}

AlphaMap::Alpha AlphaMap::Within(Vec2 low, Vec2 high) const {
  if (_blocks.empty() || _whole != Mixed) return _whole;
  const auto block = [](float place, int count) {
    return place > 0 ? int(std::min(place, float(count - 1))) : 0;
  };
  // The scale is fractional: 10 pixels are 2.5 blocks in 3 columns.
  low = low * _blocksPerSide;
  high = high * _blocksPerSide;
  const int left = block(low.x, _columns), right = block(high.x, _columns);
  uint8_t found = 0;
  for (int y = block(low.y, _rows), last = block(high.y, _rows); y <= last && found != Mixed; ++y) {
    const uint8_t* row = &_blocks[size_t(y) * _columns];
    for (int x = left; x <= right; ++x) found |= row[x];
  }
  return found ? Alpha(found) : Mixed;
}
