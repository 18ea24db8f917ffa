#include "engine/draw/text/TextLayout.h"

#include <hb.h>
#include <unicode/ubidi.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/draw/text/Font.h"
#include "engine/draw/text/FontFace.h"
#include "engine/draw/text/GlyphAtlas.h"
#include "engine/draw/text/ShapedText.h"

namespace {
constexpr float kLean = 0.2f;
// A box as wide as its text must hold it, whatever rounding does.
constexpr float kTolerance = 0.05f;
constexpr char16_t kEllipsis = 0x2026;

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
}  // namespace

struct TextLayout::State {
  std::string text;
  TextStyle style;
  TextOptions options;
  Vec2 box;

  // Each step's results stand until something before it changes.
  bool shaped = false, laidOut = false, drawn = false;

  ShapedText content;
  std::vector<Cell>& cells = content.cells;
  const std::vector<Item>& items = content.items;
  const RichText& rich = content.rich;

  std::vector<Line> lines, trial;
  float scale = 1;
  struct Preferred {
    float width = -1;
    Vec2 size;
  };
  Preferred preferred[2];

  std::vector<TextQuad> quads;
  uint32_t version = 0, atlasVersion = 0;
  bool hasRareLetters = false;

  // --- Lines

  void Shape() {
    if (shaped) return;
    shaped = true;
    laidOut = drawn = false;
    preferred[0] = preferred[1] = {};
    content.Shape(text, style, options.plain);
  }

  /// Fills `into` with the lines that the text has at this width. False when a word had to be cut.
  bool BreakLines(float width, float by, std::vector<Line>& into) {
    into.clear();
    const bool wraps = options.wrap && width > 0 && std::isfinite(width);
    bool whole = true;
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
        while (x + wide > width + kTolerance && cell.kind != Cell::Blank && i > first) {
          if (chance > first) {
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
    end(uint32_t(cells.size()));
    for (Line& line : into) Measure(line, by);
    return whole;
  }

  void Measure(Line& line, float by) const {
    line.seen = line.end;
    while (line.seen > line.first && cells[line.seen - 1].kind == Cell::Blank) --line.seen;
    float width = 0;
    for (uint32_t i = line.first; i < line.seen; ++i) width += cells[i].width;
    if (line.seen > line.first) width -= style.spacing * items[cells[line.seen - 1].item].size;
    line.width = width * by;

    // Each size in the line has a height of its own, with its capitals in the middle.
    bool any = false;
    const auto include = [&](float size, float middle) {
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

  static Vec2 SizeOf(const std::vector<Line>& lines) {
    Vec2 size;
    for (const Line& line : lines) {
      size.x = std::max(size.x, line.width);
      size.y += line.top - line.bottom;
    }
    return size;
  }

  bool Fits(float by) {
    const bool whole = BreakLines(box.x, by, trial);
    const Vec2 size = SizeOf(trial);
    return whole && size.x <= box.x + kTolerance && size.y <= box.y + kTolerance;
  }

  void FindScale() {
    scale = 1;
    if (options.smallestSize <= 0 || options.smallestSize >= style.size || box.x <= 0 ||
        box.y <= 0 || Fits(1))
      return;
    float fits = options.smallestSize / style.size, tooLarge = 1;
    // To a fraction of a unit; each step only breaks the lines again.
    while ((tooLarge - fits) * style.size > 0.25f) {
      const float between = (fits + tooLarge) / 2;
      (Fits(between) ? fits : tooLarge) = between;
    }
    scale = fits;
  }

  void LayOut() {
    Shape();
    if (laidOut) return;
    laidOut = true;
    drawn = false;
    FindScale();
    BreakLines(box.x, scale, lines);
    const bool shrinks = options.smallestSize > 0 && !options.wrap && box.x > 0;
    if (options.overflow == TextOverflow::Ellipsis || shrinks) Shorten();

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

  void Place(Line& line, uint32_t index) {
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
      std::vector<UBiDiLevel> ofCells(count);
      std::vector<int32_t> order(count);
      for (uint32_t i = 0; i < count; ++i) ofCells[i] = items[cells[line.first + i].item].level;
      ubidi_reorderVisual(ofCells.data(), int32_t(count), order.data());
      for (const int32_t i : order) put(cells[line.first + uint32_t(i)]);
    }
    const uint32_t end = std::min(line.end + 1, uint32_t(cells.size()));
    for (uint32_t i = line.seen; i < end; ++i)
      if (i < line.end || cells[i].kind == Cell::LineFeed) put(cells[i]);
  }

  /// Ends the text with an ellipsis where the box does.
  void Shorten() {
    size_t last = 0;
    float height = 0;
    for (; last < lines.size(); ++last) {
      height += lines[last].top - lines[last].bottom;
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
      line.width = width + EllipsisWidth(line);
      line.ellipsis = true;
    }
  }

  /// The ellipsis looks like the last letter before it.
  const Item* EllipsisItem(const Line& line, uint32_t& glyph) const {
    if (cells.empty()) return nullptr;
    const uint32_t at = line.seen > line.first ? line.seen - 1 : line.first;
    const Item& item = items[cells[std::min<size_t>(at, cells.size() - 1)].item];
    return hb_font_get_nominal_glyph(item.font->Inside().shaper, kEllipsis, &glyph) ? &item
                                                                                    : nullptr;
  }

  float EllipsisWidth(const Line& line) const {
    uint32_t glyph;
    const Item* item = EllipsisItem(line, glyph);
    if (!item) return 0;
    const Font::Face& face = item->font->Inside();
    return float(hb_font_get_glyph_h_advance(face.shaper, glyph)) / face.unitsPerSize * item->size *
           scale;
  }

  // --- Drawing

  void Draw() {
    LayOut();
    GlyphAtlas& atlas = GlyphAtlas::Shared();
    const uint32_t now = atlas.Version();
    if (drawn && (now == atlasVersion || !hasRareLetters)) return;
    drawn = true;
    atlasVersion = now;
    hasRareLetters = false;
    ++version;
    quads.clear();
    uint32_t character = 0;
    for (const Line& line : lines) {
      for (uint32_t i = line.first; i < line.end; ++i) DrawCell(line, cells[i], character++);
      uint32_t glyph;
      if (const Item* item = line.ellipsis ? EllipsisItem(line, glyph) : nullptr) {
        const float x = line.x + line.width - EllipsisWidth(line);
        DrawGlyph(*item, glyph, {x, line.baseline}, character > 0 ? character - 1 : 0);
      }
    }
  }

  TextQuad Quad(const Item& item, uint32_t character) const {
    TextQuad quad;
    quad.size = item.size * scale;
    quad.character = character;
    const RichText::Run& run = rich.runs[item.run];
    quad.hasColor = run.hasColor;
    quad.color = run.color;
    if (run.bold && !run.hasColor && style.strongColor.a > 0) {
      quad.hasColor = true;
      quad.color = style.strongColor;
    }
    return quad;
  }

  void DrawCell(const Line& line, const Cell& cell, uint32_t character) {
    const Item& item = items[cell.item];
    const RichText::Run& run = rich.runs[item.run];
    if (cell.kind == Cell::Icon) {
      TextQuad quad = Quad(item, character);
      const float size = item.textSize * scale, height = run.icon->size * size;
      quad.box = {cell.x + content.IconGap(cell.sign - 1) * size,
                  line.baseline + item.middle * size - height / 2, height * run.icon->aspect,
                  height};
      quad.uv = {0, 0, 1, 1};
      quad.icon = run.icon;
      quads.push_back(quad);
    }
    for (uint32_t i = 0; i < cell.glyphs; ++i) {
      const ShapedText::PlacedGlyph& glyph = content.glyphs[cell.firstGlyph + i];
      DrawGlyph(item, glyph.glyph, {cell.x + glyph.x * scale, line.baseline + glyph.y * scale},
                character);
    }
    if (run.struck || options.strikethrough) {
      const Glyph& stroke = GlyphAtlas::Shared().Stroke();
      TextQuad quad = Quad(item, character);
      // Through small letters, which are some two thirds as high as capitals.
      const float middle = line.baseline + item.middle * 0.75f * item.textSize * scale;
      quad.box = {cell.x, middle + stroke.box.y * quad.size, cell.width * scale,
                  stroke.box.height * quad.size};
      quad.uv = stroke.uv;
      quads.push_back(quad);
    }
  }

  void DrawGlyph(const Item& item, uint32_t index, Vec2 pen, uint32_t character) {
    const Glyph* glyph = GlyphAtlas::Shared().Find(*item.font, index);
    hasRareLetters |= !glyph || glyph->rare;
    if (!glyph || glyph->box.width == 0) return;
    TextQuad quad = Quad(item, character);
    const float size = quad.size;
    quad.box = {pen.x + glyph->box.x * size, pen.y + glyph->box.y * size, glyph->box.width * size,
                glyph->box.height * size};
    quad.uv = glyph->uv;
    if (item.leans) {
      quad.box.x += kLean * glyph->box.y * size;
      quad.slant = kLean * quad.box.height;
    }
    quads.push_back(quad);
  }

  // --- Points

  const Line& LineAt(float y) const {
    for (const Line& line : lines)
      if (y >= line.baseline + line.bottom) return line;
    return lines.back();
  }

  const Cell* CellAt(Vec2 point) const {
    for (const Line& line : lines) {
      if (point.y >= line.baseline + line.top || point.y < line.baseline + line.bottom) continue;
      for (uint32_t i = line.first; i < line.seen; ++i)
        if (point.x >= cells[i].x && point.x < cells[i].x + cells[i].width * scale)
          return &cells[i];
    }
    return nullptr;
  }

  bool RunsLeftwards(const Cell& cell) const { return items[cell.item].level & 1; }
};

TextLayout::TextLayout() : _state(std::make_unique<State>()) {}
TextLayout::~TextLayout() = default;
TextLayout::TextLayout(TextLayout&&) noexcept = default;
TextLayout& TextLayout::operator=(TextLayout&&) noexcept = default;

void TextLayout::SetText(std::string_view text) {
  if (_state->text == text) return;
  _state->text = text;
  _state->shaped = false;
}

void TextLayout::SetStyle(const TextStyle& style) {
  State& s = *_state;
  const TextStyle& old = s.style;
  if (old == style) return;
  if (old.font != style.font || old.weight != style.weight || old.size != style.size ||
      old.spacing != style.spacing || old.capitals != style.capitals ||
      old.strongFont != style.strongFont)
    s.shaped = false;
  if (old.lineHeight != style.lineHeight) {
    s.laidOut = false;
    s.preferred[0] = s.preferred[1] = {};
  }
  if (old.strongColor != style.strongColor) s.drawn = false;
  s.style = style;
}

void TextLayout::SetOptions(const TextOptions& options) {
  State& s = *_state;
  if (s.options == options) return;
  if (s.options.plain != options.plain) s.shaped = false;
  if (s.options.wrap != options.wrap) s.preferred[0] = s.preferred[1] = {};
  s.laidOut = false;
  s.options = options;
}

void TextLayout::SetBox(Vec2 size) {
  if (_state->box == size) return;
  _state->box = size;
  _state->laidOut = false;
}

Vec2 TextLayout::PreferredSize(float width) {
  State& s = *_state;
  s.Shape();
  // Layouts ask for the natural size and the height at one width, over and over.
  State::Preferred& cached = s.preferred[std::isfinite(width) ? 1 : 0];
  if (cached.width != width) {
    s.BreakLines(width, 1, s.trial);
    cached = {width, State::SizeOf(s.trial)};
  }
  return cached.size;
}

std::span<const TextQuad> TextLayout::Quads(int visibleCharacters) {
  _state->Draw();
  const std::vector<TextQuad>& quads = _state->quads;
  const auto end = std::partition_point(quads.begin(), quads.end(), [&](const TextQuad& quad) {
    return int(quad.character) < visibleCharacters;
  });
  return {quads.begin(), end};
}

uint32_t TextLayout::Version() {
  _state->Draw();
  return _state->version;
}

int TextLayout::CharacterCount() {
  _state->LayOut();
  int count = 0;
  for (const Line& line : _state->lines) count += int(line.end - line.first);
  return count;
}

int TextLayout::LineCount() {
  _state->LayOut();
  return int(_state->lines.size());
}

float TextLayout::FontSize() {
  _state->LayOut();
  return _state->style.size * _state->scale;
}

std::string_view TextLayout::LinkAt(Vec2 point) {
  State& s = *_state;
  s.LayOut();
  const Cell* cell = s.CellAt(point);
  const int link = cell ? s.rich.runs[s.items[cell->item].run].link : -1;
  return link < 0 ? std::string_view() : s.rich.links[size_t(link)];
}

int TextLayout::CharacterAt(Vec2 point) {
  State& s = *_state;
  s.LayOut();
  const Cell* cell = s.CellAt(point);
  if (!cell) return -1;
  int before = 0;
  for (uint32_t i = 0; i < cell->line; ++i) before += int(s.lines[i].end - s.lines[i].first);
  return before + int(uint32_t(cell - s.cells.data()) - s.lines[cell->line].first);
}

size_t TextLayout::CaretAt(Vec2 point) {
  State& s = *_state;
  s.LayOut();
  const Line& line = s.LineAt(point.y);
  const auto source = [&](uint32_t cell) {
    return cell < s.cells.size() ? s.rich.source[s.cells[cell].sign] : s.rich.source.back();
  };
  // The side of the nearest letter. Behind the blank that ends a wrapped line the caret would show
  // on the next one.
  float nearest = std::numeric_limits<float>::infinity();
  size_t position = source(line.first);
  const bool wrapped = line.end < s.cells.size() && s.cells[line.end].kind != Cell::LineFeed;
  for (uint32_t i = line.first; i < line.end; ++i) {
    const Cell& cell = s.cells[i];
    const float left = cell.x, right = cell.x + cell.width * s.scale;
    const bool leftwards = s.RunsLeftwards(cell);
    const float before = std::abs(point.x - (leftwards ? right : left));
    const float after = std::abs(point.x - (leftwards ? left : right));
    if (before < nearest) {
      nearest = before;
      position = source(i);
    }
    if (after < nearest && !(wrapped && i + 1 == line.end)) {
      nearest = after;
      position = source(i + 1);
    }
  }
  return position;
}

Box TextLayout::CaretBox(size_t position) {
  State& s = *_state;
  s.LayOut();
  const auto found = std::partition_point(s.cells.begin(), s.cells.end(), [&](const Cell& cell) {
    return s.rich.source[cell.sign] < position;
  });
  const auto at = [&](const Line& line, float x) {
    return Box{x, line.baseline + line.bottom, 0, line.top - line.bottom};
  };
  if (found != s.cells.end() && found->line < s.lines.size())
    return at(s.lines[found->line],
              s.RunsLeftwards(*found) ? found->x + found->width * s.scale : found->x);
  const Line& last = s.lines.back();
  if (last.end == last.first) return at(last, last.x);
  const Cell& cell = s.cells[last.end - 1];
  return at(last, s.RunsLeftwards(cell) ? cell.x : cell.x + cell.width * s.scale);
}
