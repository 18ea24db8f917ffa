/*
 * Breaks shaped cells into lines and places them in the box. LayOut runs the stages in order:
 * Shape, FindScale, BreakLines, Shorten where it is wanted, then Place for the lines from the top
 * down. The cells keep the widths of the style's own size; a factor, `by` while measuring and
 * `scale` in the result, is multiplied in, so trying another size needs no new shaping. Trials go
 * into `_trial`, while `lines` holds the layout itself.
 */
#include "engine/draw/text/TextLines.h"

#include <hb.h>
#include <unicode/ubidi.h>

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/draw/text/Font.h"
#include "engine/draw/text/FontFace.h"

namespace {
// A box as wide as its text must hold it, whatever rounding does.
constexpr float kTolerance = 0.05f;
constexpr char16_t kEllipsis = 0x2026;

Vec2 SizeOf(const std::vector<TextLines::Line>& lines) {
  Vec2 size;
  for (const TextLines::Line& line : lines) {
    size.x = std::max(size.x, line.width);
    size.y += line.top - line.bottom;
  }
  return size;
}
}  // namespace

void TextLines::Shape() {
  if (shaped) return;
  shaped = true;
  laidOut = drawn = false;
  ForgetPreferredSizes();
  content.Shape(text, style, options.plain);
}

/// Fills `into` with the lines that the text has at this width. False when a word had to be cut.
bool TextLines::BreakLines(float width, float by, std::vector<Line>& into) {
  into.clear();
  const bool wraps = options.wrap && width > 0 && std::isfinite(width);
  bool whole = true;
  // `chance` is the last place where the line could end, and equals `first` while there is none.
  // `xAtChance` is the width up to there.
  uint32_t first = 0, chance = 0;
  float x = 0, xAtChance = 0;
  const auto end = [&](uint32_t at) {
    into.push_back({.first = first, .end = at});
    first = chance = at;
  };
  for (uint32_t i = 0; i < cells.size(); ++i) {
    const Cell& cell = cells[i];
    if (cell.kind == Cell::LineFeed) {
      end(i);
      // The line feed lies between two lines and in neither: of the three cells of "a\nb", one
      // line gets cell 0 and the next cell 2.
      first = chance = i + 1;
      x = xAtChance = 0;
      continue;
    }
    const float wide = cell.width * by;
    if (wraps) {
      if (!content.BreaksKnown() && x + wide > width + kTolerance) {
        // Only now does it matter where the words end: start again with that known.
        content.FindBreaks();
        return BreakLines(width, by, into);
      }
      if (cell.mayBreak && i > first) {
        chance = i;
        xAtChance = x;
      }
      // A blank may stick out, since Measure leaves it out at the end of a line. `i > first` puts
      // at least one cell on a line before it is cut, so the loop ends even in a box narrower than
      // a letter.
      while (x + wide > width + kTolerance && cell.kind != Cell::Blank && i > first) {
        if (chance > first) {
          // With cells 10 wide and a width of 100, "aaaaaa bbbbb" overflows at the fourth b, when
          // x is 100. The chance was at 70, so the line ends before the first b and x goes on from
          // 30.
          x -= xAtChance;
          end(chance);
        } else {
          x = 0;
          end(i);
          whole = false;
        }
        xAtChance = 0;
      }
    }
    x += wide;
  }
  // Added even when empty: there is at least one line, and a final line feed opens an empty one.
  end(uint32_t(cells.size()));
  for (Line& line : into) Measure(line, by);
  // Whoever types would see the last words jump. What is typed never shrinks; somebody's title may.
  const bool typed = options.plain && options.smallestSize <= 0;
  if (wraps && !typed) JoinLonelyWords(by, into);
  return whole;
}

/// A single word on a paragraph's last line gets the one before it for company, unless the line
/// above would then be the shorter one.
void TextLines::JoinLonelyWords(float by, std::vector<Line>& into) const {
  for (size_t i = 1; i < into.size(); ++i) {
    const Line &above = into[i - 1], &last = into[i];
    const bool wrapped = above.end == last.first && last.seen > last.first;
    const bool goesOn = i + 1 < into.size() && into[i + 1].first == last.end;
    // Without `mayBreak` the last line starts inside a word that was cut.
    if (!wrapped || goesOn || !cells[last.first].mayBreak) continue;
    const auto breaks = [&](uint32_t at) { return cells[at].mayBreak; };
    const auto within = std::views::iota(last.first + 1, last.seen);
    if (std::ranges::any_of(within, breaks)) continue;

    // Steps back before it looks, so it needs a position behind the line's first cell.
    const auto wordBefore = [&](uint32_t at) {
      do --at;
      while (at > above.first && !breaks(at));
      return at;
    };
    uint32_t from = wordBefore(above.end);
    // The line above doesn't end on an "I" or "a".
    if (from > above.first && from - wordBefore(from) == 2) from = wordBefore(from);
    if (from <= above.first) continue;
    Line shorter{.first = above.first, .end = from}, longer{.first = from, .end = last.end};
    Measure(shorter, by);
    Measure(longer, by);
    if (longer.width > shorter.width) continue;
    into[i - 1] = shorter;
    into[i] = longer;
  }
}

void TextLines::Measure(Line& line, float by) const {
  line.seen = line.end;
  while (line.seen > line.first && cells[line.seen - 1].kind == Cell::Blank) --line.seen;
  float width = 0;
  for (uint32_t i = line.first; i < line.seen; ++i) width += cells[i].width;
  // Spacing follows each cell; behind the last visible one it would push centred text aside.
  if (line.seen > line.first) width -= style.spacing * items[cells[line.seen - 1].item].size;
  line.width = width * by;

  // Each size in the line has a height of its own, with its capitals in the middle.
  bool any = false;
  const auto include = [&](float size, float middle) {
    // With size 20, middle 0.35 and a line height of 1.2, top is 19 and bottom -5: 24 in all,
    // centred 7 above the baseline.
    const float top = size * by * (middle + style.lineHeight / 2);
    const float bottom = size * by * (middle - style.lineHeight / 2);
    line.top = any ? std::max(line.top, top) : top;
    line.bottom = any ? std::min(line.bottom, bottom) : bottom;
    any = true;
  };
  uint32_t last = UINT32_MAX;
  for (uint32_t i = line.first; i < line.seen; ++i) {
    if (cells[i].item == last) continue;
    last = cells[i].item;
    include(items[last].textSize, items[last].middle);
  }
  if (any) return;
  // An empty line is as high as what ends it.
  if (line.end < cells.size()) {
    const Item& item = items[cells[line.end].item];
    include(item.textSize, item.middle);
  } else {
    const Font* font = FindFont(style.font, style.weight);
    include(style.size, font ? font->CapitalsMiddle() : 0.35f);
  }
}

bool TextLines::Fits(float by) {
  const bool whole = BreakLines(box.x, by, _trial);
  const Vec2 size = SizeOf(_trial);
  // A cut word rules a size out even when the lines would fit the box.
  return whole && size.x <= box.x + kTolerance && size.y <= box.y + kTolerance;
}

void TextLines::FindScale() {
  scale = 1;
  if (options.smallestSize <= 0 || options.smallestSize >= style.size || box.x <= 0 || box.y <= 0 ||
      Fits(1))
    return;
  // The lower bound isn't tried: if no trial fits, it is the result. From 30 down to a smallest
  // size of 20, the gap of 10 is halved six times, to 0.156.
  float fits = options.smallestSize / style.size, tooLarge = 1;
  // To a fraction of a unit; each step only breaks the lines again.
  while ((tooLarge - fits) * style.size > 0.25f) {
    const float between = (fits + tooLarge) / 2;
    (Fits(between) ? fits : tooLarge) = between;
  }
  scale = fits;
}

void TextLines::LayOut() {
  Shape();
  if (laidOut) return;
  laidOut = true;
  drawn = false;
  FindScale();
  BreakLines(box.x, scale, lines);
  const bool shrinks = options.smallestSize > 0 && !options.wrap && box.x > 0;
  if (options.overflow == TextOverflow::Ellipsis || shrinks) Shorten();

  // Counts on the order of TextAlign, three to a row: Right is 5, which gives column 2 and row 1.
  const int column = int(options.align) % 3, row = int(options.align) / 3;
  const float spare = box.y - SizeOf(lines).y;
  float y = box.y - spare * float(row) / 2;
  for (uint32_t i = 0; i < lines.size(); ++i) {
    Line& line = lines[i];
    line.x = (box.x - line.width) * float(column) / 2;
    line.baseline = y - line.top;
    y = line.baseline + line.bottom;
    Place(line, i);
  }
}

void TextLines::Place(Line& line, uint32_t index) {
  float x = line.x;
  const auto put = [&](Cell& cell) {
    cell.line = index;
    cell.x = x;
    x += cell.width * scale;
  };
  const uint32_t count = line.seen - line.first;
  if (!content.mixed) {
    for (uint32_t i = line.first; i < line.seen; ++i) put(cells[i]);
  } else if (count > 0) {
    // The order is worked out for each line by itself, since it depends on where the line ends.
    // `order` gives, for each place from the left, the cell that stands there.
    std::vector<UBiDiLevel> ofCells(count);
    std::vector<int32_t> order(count);
    for (uint32_t i = 0; i < count; ++i) ofCells[i] = items[cells[line.first + i].item].level;
    ubidi_reorderVisual(ofCells.data(), int32_t(count), order.data());
    for (const int32_t i : order) put(cells[line.first + uint32_t(i)]);
  }
  // Blanks at the end and the line feed need a place for carets. The cell at `line.end` belongs to
  // the next line unless it is a line feed.
  const uint32_t end = std::min(line.end + 1, uint32_t(cells.size()));
  for (uint32_t i = line.seen; i < end; ++i)
    if (i < line.end || cells[i].kind == Cell::LineFeed) put(cells[i]);
}

/// Ends the text with an ellipsis where the box does.
void TextLines::Shorten() {
  size_t last = 0;
  float height = 0;
  for (; last < lines.size(); ++last) {
    height += lines[last].top - lines[last].bottom;
    // The first line stays even when the box is too low for it.
    if (last > 0 && height > box.y + kTolerance) break;
  }
  const bool cut = last < lines.size();
  lines.resize(last);
  for (Line& line : lines) {
    const bool lastOne = cut && &line == &lines.back();
    if (!lastOne && line.width <= box.x + kTolerance) continue;
    const float room = box.x - EllipsisWidth(line);
    float width = 0;
    uint32_t end = line.first;
    while (end < line.seen && width + cells[end].width * scale <= room + kTolerance)
      width += cells[end++].width * scale;
    while (end > line.first && cells[end - 1].kind == Cell::Blank)
      width -= cells[--end].width * scale;
    line.seen = line.end = end;
    // Measured again: the line now ends at another cell, whose font or size may differ.
    line.width = width + EllipsisWidth(line);
    line.ellipsis = true;
  }
}

const TextLines::Item* TextLines::EllipsisItem(const Line& line, uint32_t& glyph) const {
  if (cells.empty()) return nullptr;
  const uint32_t at = line.seen > line.first ? line.seen - 1 : line.first;
  // An empty last line begins behind the last cell, hence the limit. `glyph` counts only when an
  // item is returned.
  const Item& item = items[cells[std::min<size_t>(at, cells.size() - 1)].item];
  return hb_font_get_nominal_glyph(item.font->Inside().shaper, kEllipsis, &glyph) ? &item : nullptr;
}

float TextLines::EllipsisWidth(const Line& line) const {
  uint32_t glyph;
  const Item* item = EllipsisItem(line, glyph);
  if (!item) return 0;
  const Font::Face& face = item->font->Inside();
  return float(hb_font_get_glyph_h_advance(face.shaper, glyph)) / face.unitsPerSize * item->size *
         scale;
}

Vec2 TextLines::PreferredSize(float width) {
  Shape();
  // Layouts ask for the natural size and the height at one width, over and over.
  Preferred& cached = _preferred[std::isfinite(width) ? 1 : 0];
  // One slot is for finite widths and one for infinity, so the two questions don't push each other
  // out.
  if (cached.width != width) {
    BreakLines(width, 1, _trial);
    cached = {width, SizeOf(_trial)};
  }
  return cached.size;
}
