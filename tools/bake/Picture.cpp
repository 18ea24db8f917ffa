/*
 * Prepares pixels for an atlas and writes them as PNG. WithRim and Visible settle how much clear
 * space a picture has around it, Paste copies the chosen part with its edge repeated, and
 * BleedColors then colours clear pixels without making them visible. Apart from the padding in
 * Paste, boxes aren't clipped, so callers must pass parts that lie inside the picture.
 */
#include "Picture.h"

#include <png.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <stdexcept>

// The new picture starts out as zeros, which is clear, so only the old rows need copying, shifted
// by Rim both ways.
Picture Picture::WithRim() const {
  Picture wider(width + 2 * Rim, height + 2 * Rim);
  for (int y = 0; y < height; ++y) {
    std::memcpy(wider.At(Rim, y + Rim), At(0, y), size_t(width) * 4);
  }
  return wider;
}

PixelBox Picture::Visible() const {
  int left = width, right = -1, top = height, bottom = -1;
  for (int y = 0; y < height; ++y) {
    const uint8_t* row = At(0, y);
    int first = 0, last = width - 1;
    while (first < width && row[first * 4 + 3] == 0) ++first;
    // A row that gets past this has a visible pixel, which is what stops the search from the
    // right.
    if (first == width) continue;
    while (row[last * 4 + 3] == 0) --last;
    left = std::min(left, first);
    right = std::max(right, last);
    top = std::min(top, y);
    bottom = y;
  }
  if (right < 0) return {0, 0, 1, 1};
  // In pairs, which are one pixel at half the size.
  left = std::max(left - Rim, 0) & ~1;
  // With the first visible row at 7, 7 - 2 = 5 is rounded down to 4. Rounding down can only add
  // clear pixels, never cut visible ones.
  top = std::max(top - Rim, 0) & ~1;
  right = std::min(right + Rim, width - 1);
  bottom = std::min(bottom + Rim, height - 1);
  return {left, top, right - left + 1, bottom - top + 1};
}

// Overwrites, without blending. Padding that falls outside this picture is dropped, but the part
// itself must fit between its left and right edges, since whole rows are copied.
void Picture::Paste(const Picture& from, PixelBox part, int x, int y, int padding) {
  for (int row = -padding; row < part.height + padding; ++row) {
    if (y + row < 0 || y + row >= height) continue;
    // Rows above and below the part repeat its first and last row, so the corners of the padding
    // get the corner pixels.
    int source = part.y + std::clamp(row, 0, part.height - 1);
    std::memcpy(At(x, y + row), from.At(part.x, source), size_t(part.width) * 4);
    for (int i = 1; i <= padding; ++i) {
      if (x - i >= 0) std::memcpy(At(x - i, y + row), from.At(part.x, source), 4);
      int beyond = x + part.width - 1 + i;
      if (beyond < width) {
        std::memcpy(At(beyond, y + row), from.At(part.x + part.width - 1, source), 4);
      }
    }
  }
}

// Works outwards in rings, one for each round. Alpha stays 0, so nothing becomes visible.
void Picture::BleedColors(int reach) {
  enum : uint8_t { Clear, Waiting, Colored };
  std::vector<uint8_t> state(size_t(width) * height);
  for (size_t i = 0; i < state.size(); ++i) state[i] = pixels[i * 4 + 3] ? Colored : Clear;

  // Visits the pixel itself too; that does no harm, as callers pick others by a state which it
  // doesn't have at that moment.
  auto neighbours = [&](size_t i, auto&& visit) {
    int x = int(i % width), y = int(i / width);
    for (int dy = -1; dy <= 1; ++dy) {
      for (int dx = -1; dx <= 1; ++dx) {
        if (x + dx < 0 || x + dx >= width || y + dy < 0 || y + dy >= height) continue;
        visit(i + ptrdiff_t(dy) * width + dx);
      }
    }
  };

  std::vector<size_t> edge;
  for (size_t i = 0; i < state.size(); ++i) {
    if (state[i] != Clear) continue;
    bool near = false;
    neighbours(i, [&](size_t other) { near |= state[other] == Colored; });
    if (!near) continue;
    state[i] = Waiting;
    edge.push_back(i);
  }
  for (int round = 0; round < reach && !edge.empty(); ++round) {
    for (size_t i : edge) {
      std::array<int, 3> sum{};
      int count = 0;
      neighbours(i, [&](size_t other) {
        if (state[other] != Colored) return;
        for (int c = 0; c < 3; ++c) sum[c] += pixels[other * 4 + c];
        ++count;
      });
      // The count is never 0: a pixel gets into the ring only by touching a coloured one.
      for (int c = 0; c < 3; ++c) pixels[i * 4 + c] = uint8_t(sum[c] / count);
    }
    // Marked only after the whole ring has its colours, so that pixels of one ring don't feed each
    // other and the order doesn't matter.
    for (size_t i : edge) state[i] = Colored;
    std::vector<size_t> next;
    for (size_t i : edge) {
      neighbours(i, [&](size_t other) {
        if (state[other] != Clear) return;
        state[other] = Waiting;
        next.push_back(other);
      });
    }
    edge = std::move(next);
  }
}

// Red is in the highest byte of `rgba` and alpha in the lowest.
void Picture::Fill(PixelBox part, uint32_t rgba) {
  for (int y = part.y; y < part.y + part.height; ++y) {
    for (int x = part.x; x < part.x + part.width; ++x) {
      for (int c = 0; c < 4; ++c) At(x, y)[c] = uint8_t(rgba >> (24 - 8 * c));
    }
  }
}

void WritePng(const Picture& picture, const std::filesystem::path& file) {
  FILE* out = std::fopen(file.c_str(), "wb");
  if (!out) throw std::runtime_error(file.string() + ": " + std::strerror(errno));
  png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
  png_infop info = png_create_info_struct(png);
  // libpng reports errors by jumping back here. No object with a destructor may be alive between
  // this point and the end of writing, because the jump would skip it.
  if (setjmp(png_jmpbuf(png))) {
    png_destroy_write_struct(&png, &info);
    std::fclose(out);
    throw std::runtime_error(file.string() + ": can't be written (is the disk full?)");
  }
  png_init_io(png, out);
  png_set_IHDR(png, info, picture.width, picture.height, 8, PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
               PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
  // Flat colours: the filters cost time and gain nothing.
  png_set_filter(png, 0, PNG_FILTER_NONE);
  png_set_compression_level(png, 6);
  png_write_info(png, info);
  for (int y = 0; y < picture.height; ++y) png_write_row(png, picture.At(0, y));
  png_write_end(png, info);
  png_destroy_write_struct(&png, &info);
  // The last buffered bytes are written only now, so a full disk may show up here first.
  if (std::fclose(out) != 0) throw std::runtime_error(file.string() + ": " + std::strerror(errno));
}
