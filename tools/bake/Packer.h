#pragma once

#include <vector>

#include "Picture.h"

/// Where pictures go on the pages of an atlas.
struct Packing {
  struct Spot {
    int page = 0, x = 0, y = 0;
  };
  struct Page {
    int width = 0, height = 0;
  };
  std::vector<Spot> spots;
  std::vector<Page> pages;
};

/// Finds a place for every size, with `padding` around each, on pages of at most `side` x `side`.
/// The `corner` x `corner` pixels at the upper left of each page stay free. What is larger than a
/// page gets one of its own size.
Packing Pack(const std::vector<PixelBox>& sizes, int padding, int corner, int side);
