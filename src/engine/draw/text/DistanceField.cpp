/*
 * Turns one glyph into a small picture of distances to its edge. FreeType draws the letter
 * enlarged, and each large pixel seeds two fields: the squared distance to the letter and the
 * squared distance to what surrounds it. Transform spreads both over the whole area, first along
 * columns, then along rows, with LineTransform doing one line at a time. The difference of the two
 * roots, averaged for each texel, becomes its byte.
 */
#include "engine/draw/text/DistanceField.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cmath>
#include <span>

namespace {
// The letter is drawn this much larger first; distances are measured there.
constexpr int kOversampling = 4;
// Finite on purpose: the difference of two infinite heights would not be a number and would spoil
// the crossings.
constexpr float kFar = 1e10f;

/// Turns heights into squared distances along one line: the lower envelope of the parabolas that
/// stand on each point (Felzenszwalb and Huttenlocher).
struct LineTransform {
  // Parabola `tops[k]` is the lowest one between `bounds[k]` and `bounds[k + 1]`, hence one more
  // bound than tops. The buffers are reused from line to line.
  std::vector<float> heights, bounds;
  std::vector<int> tops;

  explicit LineTransform(int longest) : heights(longest), bounds(longest + 1), tops(longest) {}

  void Run(float* line, int count, int stride) {
    for (int i = 0; i < count; ++i) heights[i] = line[i * stride];
    int last = 0;
    tops[0] = 0;
    bounds[0] = -kFar;
    bounds[1] = kFar;
    for (int i = 1; i < count; ++i) {
      // The place where the new parabola meets the last one kept. Two of height 0 at 0 and 4 meet
      // at 16 / 8 = 2. If that isn't right of where the last one begins, the last is nowhere
      // lowest and is dropped, and the one before it is tried.
      float crossing;
      do {
        const int top = tops[last];
        crossing =
            (heights[i] - heights[top] + float(i) * i - float(top) * top) / (2.f * (i - top));
      } while (crossing <= bounds[last] && --last >= 0);
      ++last;
      tops[last] = i;
      bounds[last] = last == 0 ? -kFar : crossing;
      bounds[last + 1] = kFar;
    }
    // Bounds ascend, so `at` only moves forward and a line takes time in proportion to its length.
    // Heights of far, 0, far come out as 1, 0, 1.
    for (int i = 0, at = 0; i < count; ++i) {
      while (bounds[at + 1] < i) ++at;
      const float away = i - tops[at];
      line[i * stride] = heights[tops[at]] + away * away;
    }
  }
};

// Squared distances add up over the two axes, so a pass along each gives the exact result in the
// plane. `lines` must be made for the longer side.
void Transform(std::vector<float>& field, int width, int height, LineTransform& lines) {
  for (int x = 0; x < width; ++x) lines.Run(&field[x], height, width);
  for (int y = 0; y < height; ++y) lines.Run(&field[size_t(y) * width], width, 1);
}

// Rounds down also below zero, where C++ rounds towards it: -5 by 4 gives -2, not -1. Negating the
// value and the result rounds up.
int FloorDivide(int value, int by) {
  return value >= 0 ? value / by : -((by - 1 - value) / by);
}
}  // namespace

// Comes back with a width of 0 when FreeType fails, and also for a glyph without ink such as a
// space. Changes the pixel size of `face`, so two threads must not use one face at once.
DistanceField DrawDistanceField(FT_FaceRec_* face, uint32_t glyph, int size, int range,
                                float thicken) {
  DistanceField result;
  if (FT_Set_Pixel_Sizes(face, 0, size * kOversampling) != 0 ||
      FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 ||
      FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0)
    return result;
  const FT_Bitmap& bitmap = face->glyph->bitmap;
  if (bitmap.width == 0 || bitmap.rows == 0) return result;

  // Texels are whole multiples of the large pixels away from the pen.
  const int left = face->glyph->bitmap_left, top = face->glyph->bitmap_top;
  // Left and top are rounded outwards and `range` is added on each side. With a range of 8, a
  // bitmap from 5 to 15 covers texels 1 to 4, so `left` is -7 and the width 19.
  result.left = FloorDivide(left, kOversampling) - range;
  result.top = -FloorDivide(-top, kOversampling) + range;
  result.width = -FloorDivide(-(left + int(bitmap.width)), kOversampling) + range - result.left;
  result.height = result.top + range - FloorDivide(top - int(bitmap.rows), kOversampling);

  const int width = result.width * kOversampling, height = result.height * kOversampling;
  // Where the bitmap begins in the enlarged field. In the same example that is 5 + 7 * 4 = 33.
  const int shiftX = left - result.left * kOversampling, shiftY = result.top * kOversampling - top;
  // Half-covered pixels hold the edge itself; how much they are covered tells where.
  std::vector<float> outside(size_t(width) * height, kFar), inside(size_t(width) * height, 0);
  for (int y = 0; y < int(bitmap.rows); ++y) {
    for (int x = 0; x < int(bitmap.width); ++x) {
      const int cover = bitmap.buffer[y * bitmap.pitch + x];
      if (cover == 0) continue;
      const size_t at = size_t(y + shiftY) * width + x + shiftX;
      // A cover of 204 is 0.8 of the pixel: `edge` is -0.3, outside becomes 0 and inside 0.09,
      // which later reads as 0.3 within the letter.
      const float edge = 0.5f - cover / 255.f;
      outside[at] = cover == 255 ? 0 : std::max(0.f, edge) * std::max(0.f, edge);
      inside[at] = cover == 255 ? kFar : std::max(0.f, -edge) * std::max(0.f, -edge);
    }
  }
  LineTransform lines(std::max(width, height));
  Transform(outside, width, height, lines);
  Transform(inside, width, height, lines);

  result.texels.resize(size_t(result.width) * result.height);
  const auto distance = [&](int x, int y) {
    const size_t at = size_t(y) * width + x;
    return std::sqrt(inside[at]) - std::sqrt(outside[at]);
  };
  // With 4 large pixels to a texel its centre lies between the second and the third, so the four
  // around it are averaged. The second division turns large pixels into texels.
  constexpr int kMiddle = kOversampling / 2;
  for (int y = 0; y < result.height; ++y) {
    for (int x = 0; x < result.width; ++x) {
      const int px = x * kOversampling + kMiddle, py = y * kOversampling + kMiddle;
      const float middle = (distance(px, py) + distance(px - 1, py) + distance(px, py - 1) +
                            distance(px - 1, py - 1)) /
                           4 / kOversampling;
      // The edge is at 0.5, and `range` texels inside reach 1. With a range of 8, 4 texels inside
      // give 0.75, stored as 191.
      const float value = std::clamp(0.5f + (middle + thicken) / (2 * range), 0.f, 1.f);
      result.texels[size_t(y) * result.width + x] = uint8_t(std::lround(value * 255));
    }
  }
  return result;
}
