/*
 * Answers questions about a text in its box: what to draw, how large it is, and what lies under a
 * point. Setters compare first and then clear `shaped`, `laidOut` or `drawn`; a query runs the
 * stages that its answer needs, and an earlier stage done anew clears the flags of the later ones.
 * Draw turns the placed cells into quads numbered by character. Positions are in the box with y
 * up; a cell's x is already scaled, but its width must still be multiplied by `scale`.
 */
#include "engine/draw/text/TextLayout.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/draw/text/GlyphAtlas.h"
#include "engine/draw/text/TextLines.h"

namespace {
constexpr float kLean = 0.2f;

using Cell = TextLines::Cell;
using Item = TextLines::Item;
using Line = TextLines::Line;
}  // namespace

struct TextLayout::State : TextLines {
  std::vector<TextQuad> quads;
  uint32_t version = 0, atlasVersion = 0;
  bool hasRareLetters = false;

  // --- Drawing

  void Draw() {
    LayOut();
    GlyphAtlas& atlas = GlyphAtlas::Shared();
    const uint32_t now = atlas.Version();
    // Quads outlive a change of the atlas unless a rare or absent letter is among them. `now` was
    // read before drawing, so if looking up a letter changes the atlas's version, the next call
    // draws again.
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
      // The ellipsis shares the number of the character before it, so both appear together and the
      // quads stay sorted for Quads.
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
      // At size 20 an icon of size 1.2 is 24 high; with a middle of 0.35 its centre is 7 above the
      // baseline and its foot 5 below.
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
      // As wide as the cell, blanks included, so the strokes of neighbours join into one line.
      quad.box = {cell.x, middle + stroke.box.y * quad.size, cell.width * scale,
                  stroke.box.height * quad.size};
      quad.uv = stroke.uv;
      quads.push_back(quad);
    }
  }

  void DrawGlyph(const Item& item, uint32_t index, Vec2 pen, uint32_t character) {
    const Glyph* glyph = GlyphAtlas::Shared().Find(*item.font, index);
    // A letter that wasn't found counts as rare, so that a new atlas version makes Draw try again.
    hasRareLetters |= !glyph || glyph->rare;
    if (!glyph || glyph->box.width == 0) return;
    TextQuad quad = Quad(item, character);
    const float size = quad.size;
    quad.box = {pen.x + glyph->box.x * size, pen.y + glyph->box.y * size, glyph->box.width * size,
                glyph->box.height * size};
    quad.uv = glyph->uv;
    if (item.leans) {
      // Slants about the baseline: a box that starts 4 below it moves left by 0.8, one that starts
      // above it moves right.
      quad.box.x += kLean * glyph->box.y * size;
      quad.slant = kLean * quad.box.height;
    }
    quads.push_back(quad);
  }

  // --- Points

  const Line& LineAt(float y) const {
    for (const Line& line : lines)
      if (y >= line.baseline + line.bottom) return line;
    // There is a last line even for an empty text, as BreakLines adds one at its end and Shorten
    // keeps the first.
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
// Defined here, where State is complete, as unique_ptr needs that to delete it. A TextLayout that
// was moved from has no state left and can just be destroyed or assigned to.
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
  // These change letters or widths, so the text is shaped again. `old` refers to the stored style,
  // which is why that is replaced at the very end.
  if (old.font != style.font || old.weight != style.weight || old.size != style.size ||
      old.spacing != style.spacing || old.capitals != style.capitals ||
      old.language != style.language || old.strongFont != style.strongFont)
    s.shaped = false;
  if (old.lineHeight != style.lineHeight) {
    s.laidOut = false;
    s.ForgetPreferredSizes();
  }
  if (old.strongColor != style.strongColor) s.drawn = false;
  s.style = style;
}

void TextLayout::SetOptions(const TextOptions& options) {
  State& s = *_state;
  if (s.options == options) return;
  if (s.options.plain != options.plain) s.shaped = false;
  if (s.options.wrap != options.wrap) s.ForgetPreferredSizes();
  s.laidOut = false;
  s.options = options;
}

void TextLayout::SetBox(Vec2 size) {
  if (_state->box == size) return;
  _state->box = size;
  _state->laidOut = false;
}

Vec2 TextLayout::PreferredSize(float width) {
  return _state->PreferredSize(width);
}

std::span<const TextQuad> TextLayout::Quads(int visibleCharacters) {
  _state->Draw();
  const std::vector<TextQuad>& quads = _state->quads;
  // Needs the quads in ascending order of character. With 3, those of characters 0, 1 and 2
  // remain; with 0, none. The span points into the state and holds until the quads are made anew.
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
  // Counts up to `end`, not `seen`, as Draw does, so the numbers match `TextQuad::character`.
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
    // Behind the last cell comes the length of the source, the caret's place at the end of the
    // text.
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
    // In reading order a leftward letter begins at its right edge.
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
  // Finds the first cell that begins at or after the position, so a position inside a character
  // leads to the start of the next one.
  const auto found = std::partition_point(s.cells.begin(), s.cells.end(), [&](const Cell& cell) {
    return s.rich.source[cell.sign] < position;
  });
  const auto at = [&](const Line& line, float x) {
    return Box{x, line.baseline + line.bottom, 0, line.top - line.bottom};
  };
  // A line feed has a place, too, so a caret before it stands at the end of its line.
  if (found != s.cells.end() && found->line < s.lines.size())
    return at(s.lines[found->line],
              s.RunsLeftwards(*found) ? found->x + found->width * s.scale : found->x);
  const Line& last = s.lines.back();
  // After a final line feed the last line is empty and has no cell to take the place from.
  if (last.end == last.first) return at(last, last.x);
  const Cell& cell = s.cells[last.end - 1];
  return at(last, s.RunsLeftwards(cell) ? cell.x : cell.x + cell.width * s.scale);
}
