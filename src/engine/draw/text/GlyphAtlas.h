#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "engine/Math.h"

class Font;

/// A letter's place: around the pen on the baseline, of the size and y up, and in the atlas, 0 to 1
/// and y down. Both reach beyond the letter by the distance range, so that outlines have room.
struct Glyph {
  Box box;
  Box uv;
  /// Came late, and may have to go again.
  bool rare = false;
};

/// All letters in one texture of one channel. A texel holds the distance to the letter's edge: 0.5
/// is the edge, 1 is `kRange` texels inside, 0 as far outside. The usual letters come baked with
/// the content. Others are drawn by a worker when first asked for and appear some frames later;
/// when the texture is full, those start afresh.
class GlyphAtlas {
 public:
  static constexpr int kSide = 2048;
  /// Texels to the size of a font, and how many of them the distance spans on either side of the
  /// edge.
  static constexpr float kSize = 64;
  static constexpr float kRange = 10;
  /// Columns at the right that letters leave free.
  static constexpr int kMargin = 4;

  static GlyphAtlas& Shared();

  /// Null while the letter is being drawn. An empty box: there is nothing to draw. Holds until the
  /// next call.
  const Glyph* Find(const Font& font, uint32_t glyph);
  /// The stroke through struck-out text, from x 0 to 1 and to be stretched sideways.
  const Glyph& Stroke() const;

  /// Rises when letters came or moved: layouts that wait for one look again.
  uint32_t Version();

  /// The texture's bytes, row by row from the top, and the rows changed since `TakeChanges` was
  /// last called: the renderer uploads those.
  std::span<const uint8_t> Texels() const;
  struct Rows {
    int first = 0, count = 0;
  };
  Rows TakeChanges();

  /// Starts over with the letters that the build drew for the fonts of the list, from the first
  /// index on. `LoadFonts` does this.
  bool Load(const std::string& file, int firstFont, int fonts);

 private:
  GlyphAtlas();
  ~GlyphAtlas();
  struct State;
  std::unique_ptr<State> _state;
};
