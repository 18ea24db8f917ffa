#pragma once

#include <string>
#include <vector>

#include "engine/draw/text/ShapedText.h"
#include "engine/draw/text/TextLayout.h"

/// The lines of a text in its box: where each begins and ends, and where each letter stands. Every
/// step's results stand until something before it changes; whoever changes a field takes back the
/// first flag that it concerns.
struct TextLines {
  using Cell = ShapedText::Cell;
  using Item = ShapedText::Item;

  struct Line {
    uint32_t first = 0, end = 0;
    /// Without the blanks at its end.
    uint32_t seen = 0;
    float width = 0;
    /// From the baseline, upwards.
    float top = 0, bottom = 0;
    float x = 0, baseline = 0;
    bool ellipsis = false;
  };

  std::string text;
  TextStyle style;
  TextOptions options;
  Vec2 box;

  bool shaped = false, laidOut = false;
  /// Set by whoever draws it.
  bool drawn = false;

  ShapedText content;
  std::vector<Cell>& cells = content.cells;
  const std::vector<Item>& items = content.items;
  const RichText& rich = content.rich;

  std::vector<Line> lines;
  /// Below 1 when the text had to shrink.
  float scale = 1;

  void LayOut();
  /// At full size, in lines of this width at most.
  Vec2 PreferredSize(float width);
  void ForgetPreferredSizes() { _preferred[0] = _preferred[1] = {}; }

  /// The ellipsis looks like the last letter before it. Null: its font has none.
  const Item* EllipsisItem(const Line& line, uint32_t& glyph) const;
  float EllipsisWidth(const Line& line) const;

 private:
  void Shape();
  bool BreakLines(float width, float by, std::vector<Line>& into);
  void JoinLonelyWords(float by, std::vector<Line>& into) const;
  void Measure(Line& line, float by) const;
  bool Fits(float by);
  void FindScale();
  void Place(Line& line, uint32_t index);
  void Shorten();

  struct Preferred {
    float width = -1;
    Vec2 size;
  };
  Preferred _preferred[2];
  std::vector<Line> _trial;
};
