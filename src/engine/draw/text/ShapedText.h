#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/draw/text/Look.h"
#include "engine/draw/text/RichText.h"

class Font;

/// A text as a row of characters that know their letters and widths, before it has any lines. Its
/// memory is used again from text to text.
struct ShapedText {
  /// Signs that are shaped together: of one run, one face and one direction.
  struct Item {
    const Font* font = nullptr;
    uint32_t run = 0;
    /// Of the letters, and of the text that they stand in, which a fallback face is fitted to.
    float size = 0, textSize = 0;
    /// The text's own font gives the height at which it is centred.
    float middle = 0.35f;
    bool leans = false;
    uint8_t level = 0;
  };

  struct PlacedGlyph {
    uint32_t glyph = 0;
    float x = 0, y = 0;
  };

  /// What a reader counts as one character.
  struct Cell {
    enum Kind : uint8_t { Letter, Blank, Icon, LineFeed };
    uint32_t sign = 0;
    uint32_t item = 0;
    uint32_t firstGlyph = 0, glyphs = 0;
    float width = 0;
    Kind kind = Letter;
    /// A line may begin here.
    bool mayBreak = false;
    // Where the layout put it.
    uint32_t line = 0;
    float x = 0;
  };

  RichText rich;
  std::vector<Item> items;
  std::vector<PlacedGlyph> glyphs;
  std::vector<Cell> cells;
  /// Some of it runs from right to left.
  bool mixed = false;

  void Shape(std::string_view text, const TextStyle& style, bool plain);
  /// Fills in `mayBreak`. That takes longer than all the rest, and most texts fit into one line.
  void FindBreaks();
  bool BreaksKnown() const { return _breaksKnown; }

  /// Between an icon and what stands beside it, of the text's size.
  float IconGap(uint32_t neighbour) const;

 private:
  void FindLevels();
  /// A word or an icon that says what the number before it counts, as in "2 damage" and "+1
  /// <Health>": they stay together.
  bool IsCounted(size_t cell) const;
  void ShapeRun(const TextStyle& style, uint32_t index, uint32_t start, uint32_t end);
  void ShapeItem(const TextStyle& style, const Item& item, uint32_t from, uint32_t end);

  // For each sign, when the text is mixed: odd ones run from right to left.
  std::vector<uint8_t> _levels;
  bool _breaksKnown = false;
};
