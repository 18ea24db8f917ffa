#pragma once

#include <cstdint>
#include <vector>

struct FT_FaceRec_;

/// A letter drawn as distances to its edge, around the pen: the first column begins `left` texels
/// to the right of it, the first row `top` texels above the baseline. Without texels there is
/// nothing to see.
struct DistanceField {
  int left = 0, top = 0, width = 0, height = 0;
  std::vector<uint8_t> texels;
};

/// Draws a letter of the face, which takes some milliseconds. `size` and `range` are in texels, as
/// is how far the edge is moved outwards to thicken a face that is too light. Shared by the build's
/// tool and the atlas, so that both give the same.
DistanceField DrawDistanceField(FT_FaceRec_* face, uint32_t glyph, int size, int range,
                                float thicken = 0);

/// How the build's tool hands over what it drew: this, then the letters, then the rows of the
/// atlas.
struct BakedGlyphs {
  static constexpr uint32_t kMagic = 0x31594C47;  // "GLY1"
  uint32_t magic = kMagic;
  uint32_t side = 0, rows = 0, count = 0;
  float size = 0, range = 0;
  /// Of everything that it was made from.
  uint64_t inputs = 0;

  struct Letter {
    uint32_t font = 0, glyph = 0;
    int16_t left = 0, top = 0;
    uint16_t x = 0, y = 0, width = 0, height = 0;
  };
};
