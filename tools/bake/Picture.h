#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

/// A part of a picture in whole pixels, from its upper left.
struct PixelBox {
  int x = 0, y = 0, width = 0, height = 0;
  bool operator==(const PixelBox&) const = default;
};

/// Pixels from the upper left, four bytes each: red, green, blue and alpha, not multiplied by it.
struct Picture {
  int width = 0, height = 0;
  std::vector<uint8_t> pixels;

  Picture() = default;
  Picture(int width, int height)
      : width(width), height(height), pixels(size_t(width) * height * 4) {}
  uint8_t* At(int x, int y) { return &pixels[(size_t(y) * width + x) * 4]; }
  const uint8_t* At(int x, int y) const { return &pixels[(size_t(y) * width + x) * 4]; }

  /// This many clear pixels around a picture keep its edges smooth when it is turned, or drawn
  /// larger or at half its size.
  static constexpr int Rim = 2;
  Picture WithRim() const;
  /// What is left when empty edges are cut away, except for a rim where there is one. Nothing
  /// visible: one pixel.
  PixelBox Visible() const;
  /// Copies a part of another picture to (x, y) and repeats its outermost pixels around it, so that
  /// filtering at its edge never meets a neighbour.
  void Paste(const Picture& from, PixelBox part, int x, int y, int padding);
  /// Gives clear pixels the colour of the nearest visible ones, up to `reach` away: otherwise
  /// whoever filters colours before multiplying by alpha would mix in black.
  void BleedColors(int reach);
  void Fill(PixelBox part, uint32_t rgba);
};

void WritePng(const Picture& picture, const std::filesystem::path& file);
