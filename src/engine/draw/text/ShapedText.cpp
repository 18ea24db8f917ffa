/*
 * Turns marked-up text into cells, the units that line breaking and drawing work with later. Shape
 * parses the text, finds the direction of its signs and sends the runs through ShapeRun, which
 * splits them where face or direction changes. ShapeItem hands such a stretch to HarfBuzz and
 * appends an item, its glyphs and its cells, which refer to each other by index, so they must be
 * added together and in reading order. FindBreaks comes later, on demand, and marks the cells at
 * which a line may begin.
 */
#include "engine/draw/text/ShapedText.h"

#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/unorm2.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <span>

#include "engine/draw/text/Font.h"
#include "engine/draw/text/FontFace.h"
#include "engine/draw/text/TextSteps.h"

namespace {
// Of the text's size. Blanks and edges are room enough.
constexpr float kIconGap = 0.12f;
// Keeps two words on one line. Few faces have it, so it is drawn, and kerned, as the usual blank.
constexpr char32_t kJoiningBlank = 0xA0;

// One buffer for each thread, kept between calls and freed when the thread ends. Its contents last
// until the next stretch is shaped.
hb_buffer_t* ShapingBuffer() {
  struct Owner {
    hb_buffer_t* buffer = hb_buffer_create();
    ~Owner() { hb_buffer_destroy(buffer); }
  };
  thread_local Owner owner;
  return owner.buffer;
}

/// Hebrew, Arabic and their neighbours, and the marks that turn the direction.
bool MayRunLeftwards(char16_t sign) {
  // A wrong yes costs just a pass of the bidi algorithm: the second range also holds curly quotes
  // and dashes. The last one is of high surrogates and covers U+10800 to U+1EFFF without decoding
  // pairs.
  return (sign >= 0x590 && sign < 0x900) || (sign >= 0x200E && sign <= 0x202E) ||
         (sign >= 0x2066 && sign <= 0x2069) || (sign >= 0xFB1D && sign <= 0xFEFC) ||
         (sign >= 0xD802 && sign <= 0xD83B);
}

bool IsMark(char32_t sign) {
  return sign >= 0x300 && (U_GET_GC_MASK(UChar32(sign)) & U_GC_M_MASK) != 0;
}

bool IsInvisible(char32_t sign) {
  return sign >= 0xAD && u_hasBinaryProperty(UChar32(sign), UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

// HarfBuzz draws a letter and its mark as one glyph where the face has the composed sign: e and
// U+0301 become U+00E9. A pair without a composed form gives a negative number here.
bool Composes(const Font& font, char32_t base, char32_t mark) {
  UErrorCode error = U_ZERO_ERROR;
  const UNormalizer2* composer = unorm2_getNFCInstance(&error);
  if (U_FAILURE(error)) return false;
  const UChar32 whole = unorm2_composePair(composer, UChar32(base), UChar32(mark));
  return whole >= 0 && font.Has(char32_t(whole));
}
}  // namespace

void ShapedText::Shape(std::string_view text, const TextStyle& style, bool plain) {
  items.clear();
  glyphs.clear();
  cells.clear();
  _breaksKnown = false;
  ParseRichText(text, plain, style.capitals ? style.language.c_str() : nullptr, rich);
  FindLevels();
  for (uint32_t run = 0; run < rich.runs.size(); ++run) {
    const uint32_t end =
        run + 1 < rich.runs.size() ? rich.runs[run + 1].start : uint32_t(rich.signs.size());
    ShapeRun(style, run, rich.runs[run].start, end);
  }
}

void ShapedText::FindLevels() {
  _levels.clear();
  mixed = std::any_of(rich.signs.begin(), rich.signs.end(), MayRunLeftwards);
  if (!mixed) return;
  UBiDi* bidi = ubidi_open();
  UErrorCode error = U_ZERO_ERROR;
  ubidi_setPara(bidi, rich.signs.data(), int32_t(rich.signs.size()), UBIDI_DEFAULT_LTR, nullptr,
                &error);
  const UBiDiLevel* found = ubidi_getLevels(bidi, &error);
  mixed = U_SUCCESS(error);
  // The levels belong to `bidi`, so they are copied before it is closed. After an error the text
  // counts as running from left to right.
  if (mixed) _levels.assign(found, found + rich.signs.size());
  ubidi_close(bidi);
}

// Walks the signs with `item` as the current face and level, and shapes what has gathered since
// `from` when one of them must change.
void ShapedText::ShapeRun(const TextStyle& style, uint32_t index, uint32_t start, uint32_t end) {
  const RichText::Run& run = rich.runs[index];
  Item item;
  item.run = index;
  item.textSize = item.size = run.units > 0 ? run.units : style.size * run.size;
  const bool strong = run.bold && !style.strongFont.empty();
  int weight = run.weight > 0 ? run.weight : style.weight;
  if (run.bold) weight = std::max(weight, strong ? 800 : 700);
  item.font = FindFont(strong ? style.strongFont : style.font, weight, run.italic, &item.leans);
  if (!item.font) return;
  const Font& own = *item.font;
  item.middle = own.CapitalsMiddle();

  if (run.icon) {
    item.level = mixed ? _levels[start] : 0;
    items.push_back(item);
    // Both gaps are part of the cell's width. An icon of size 1 and aspect 1 between two letters
    // takes 1.24 of the text size; after a blank, 1.12.
    const float width = run.icon->size * run.icon->aspect + IconGap(start - 1) + IconGap(start + 1);
    cells.push_back({.sign = start,
                     .item = uint32_t(items.size() - 1),
                     .width = width * item.textSize,
                     .kind = Cell::Icon});
    return;
  }

  // What was met but not shaped yet begins at `from`.
  uint32_t from = start, base = start;
  char32_t baseSign = 0;
  const auto use = [&](const Font* font) {
    item.font = font;
    // Brings the capitals of both faces to a similar height. With the own middle at 0.35 and the
    // fallback's at 0.4 the ratio is 0.875, and 20 becomes 17.5. The clamp limits what an unusual
    // face can do to the size.
    const float fit = own.CapitalsMiddle() / font->CapitalsMiddle();
    item.size = font == &own ? item.textSize : item.textSize * std::clamp(fit, 0.85f, 1.1f);
  };
  for (uint32_t at = start; at < end;) {
    const uint32_t here = at;
    UChar32 sign;
    U16_NEXT(rich.signs.data(), at, end, sign);
    if (sign == kJoiningBlank) sign = ' ';
    if (sign == '\n') {
      // The line feed gets an item although it draws nothing: an empty line takes its height from
      // there.
      ShapeItem(style, item, from, here);
      items.push_back(item);
      cells.push_back({.sign = here, .item = uint32_t(items.size() - 1), .kind = Cell::LineFeed});
      from = at;
      continue;
    }
    const uint8_t level = mixed ? _levels[here] : 0;
    if (level != item.level) {
      ShapeItem(style, item, from, here);
      from = here;
      item.level = level;
    }
    // A face for rare signs has letters, too, but only keeps those that no better one has.
    const bool suits =
        item.font == &own ||
        (!own.Has(sign) && (IsMark(sign) || FindFallbackFont(sign, own) == item.font));
    if (suits && item.font->Has(sign)) {
      if (!IsMark(sign)) {
        base = here;
        baseSign = sign;
      }
      continue;
    }
    if (IsInvisible(sign)) continue;
    if (IsMark(sign) && here > start) {
      if (Composes(*item.font, baseSign, sign)) continue;
      // The mark takes its letter along into a face that has both.
      const Font* both = FindFallbackFont(sign, own);
      // `base < from` means that the letter is shaped already and can't be moved any more. In all
      // these cases the mark stays in the current face.
      if (!both || both == item.font || !both->Has(baseSign) || base < from) continue;
      ShapeItem(style, item, from, base);
      from = base;
      use(both);
      continue;
    }
    const Font* font = own.Has(sign) ? &own : FindFallbackFont(sign, own);
    if (!font) font = &own;  // its sign for missing ones
    base = here;
    baseSign = sign;
    if (font == item.font) continue;
    ShapeItem(style, item, from, here);
    from = here;
    use(font);
  }
  ShapeItem(style, item, from, end);
}

float ShapedText::IconGap(uint32_t neighbour) const {
  // Before the first sign the number wraps round, and is past the end as well.
  if (neighbour >= rich.signs.size()) return 0;
  const char16_t sign = rich.signs[neighbour];
  static constexpr std::u16string_view kStaysClose = u" \u00a0\n.,;:!?)";
  return kStaysClose.find(sign) != kStaysClose.npos ? 0 : kIconGap;
}

void ShapedText::ShapeItem(const TextStyle& style, const Item& item, uint32_t from, uint32_t end) {
  if (from >= end) return;
  items.push_back(item);
  const Font::Face& face = item.font->Inside();
  const bool leftwards = item.level & 1;
  hb_buffer_t* buffer = ShapingBuffer();
  hb_buffer_clear_contents(buffer);
  // HarfBuzz sees the whole text but shapes the stretch alone, so Arabic letters at its edges can
  // still take joined forms. Clusters count from the text's start, which makes them indices into
  // `rich.signs`.
  hb_buffer_add_utf16(buffer, reinterpret_cast<const uint16_t*>(rich.signs.data()),
                      int(rich.signs.size()), from, int(end - from));
  unsigned signs = 0;
  hb_glyph_info_t* unshaped = hb_buffer_get_glyph_infos(buffer, &signs);
  // Changed in the buffer alone: `rich.signs` keeps the joining blank, so the line breaker still
  // sees it and its cell isn't a Blank.
  for (hb_glyph_info_t& sign : std::span(unshaped, signs)) {
    if (sign.codepoint == kJoiningBlank) sign.codepoint = ' ';
  }
  hb_buffer_set_direction(buffer, leftwards ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_guess_segment_properties(buffer);
  // Our own faces draw each letter by itself: carets, revealed letters and the baked atlas count
  // on it. Among capitals, dashes and brackets stand higher.
  static constexpr unsigned kAll = HB_FEATURE_GLOBAL_END;
  static constexpr hb_feature_t kFeatures[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, kAll},
                                               {HB_TAG('c', 'l', 'i', 'g'), 0, 0, kAll},
                                               {HB_TAG('c', 'a', 'l', 't'), 0, 0, kAll},
                                               {HB_TAG('c', 'a', 's', 'e'), 1, 0, kAll}};
  // The count takes features from the front of the table, so `case` must stay last. Fallback faces
  // keep their defaults.
  hb_shape(face.shaper, buffer, kFeatures, face.fallback ? 0 : style.capitals ? 4 : 3);

  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
  const float unit = item.size / face.unitsPerSize;
  const float spacing = style.spacing * item.size;
  // Makes one cell of the glyphs of one cluster. Their x counts from the cell's left edge, and
  // spacing comes once behind them all, so a letter and its mark aren't pulled apart.
  const auto add = [&](unsigned first, unsigned last) {
    Cell cell{.sign = infos[first].cluster,
              .item = uint32_t(items.size() - 1),
              .firstGlyph = uint32_t(glyphs.size()),
              .glyphs = last - first};
    for (unsigned i = first; i < last; ++i) {
      glyphs.push_back({infos[i].codepoint, cell.width + float(places[i].x_offset) * unit,
                        float(places[i].y_offset) * unit});
      cell.width += float(places[i].x_advance) * unit;
    }
    cell.width += spacing;
    const char16_t sign = rich.signs[cell.sign];
    if (sign == ' ' || (sign >= 0x2000 && u_isUWhiteSpace(sign))) cell.kind = Cell::Blank;
    cells.push_back(cell);
  };
  // Glyphs come from left to right, cells go in the order of reading.
  if (leftwards) {
    // From the back, since the first sign of a leftward stretch is its rightmost glyph. Glyphs
    // within a cluster keep their order from left to right.
    for (unsigned last = count; last > 0;) {
      unsigned first = last - 1;
      while (first > 0 && infos[first - 1].cluster == infos[first].cluster) --first;
      add(first, last);
      last = first;
    }
  } else {
    for (unsigned first = 0; first < count;) {
      unsigned last = first + 1;
      while (last < count && infos[last].cluster == infos[first].cluster) ++last;
      add(first, last);
      first = last;
    }
  }
}

void ShapedText::FindBreaks() {
  if (_breaksKnown) return;
  // Set before anything can fail: BreakLines starts again after this call and would not come to an
  // end if it stayed false.
  _breaksKnown = true;
  UBreakIterator* iterator = TextBreaks(UBRK_LINE);
  if (!iterator) return;
  UErrorCode error = U_ZERO_ERROR;
  ubrk_setText(iterator, rich.signs.data(), int32_t(rich.signs.size()), &error);
  if (U_FAILURE(error)) return;
  size_t cell = 0;
  // Cells and boundaries both ascend, so one pass is enough. A boundary inside a cell is passed
  // over.
  for (int32_t at = ubrk_first(iterator); at != UBRK_DONE; at = ubrk_next(iterator)) {
    while (cell < cells.size() && cells[cell].sign < uint32_t(at)) ++cell;
    if (cell < cells.size() && cells[cell].sign == uint32_t(at)) {
      cells[cell].mayBreak = !IsCounted(cell);
    }
  }
}

bool ShapedText::IsCounted(size_t cell) const {
  if (cell < 2 || cells[cell - 1].kind != Cell::Blank) return false;
  const auto signOf = [&](size_t index) { return rich.signs[cells[index].sign]; };
  // In "2 damage" the cell of "d" has a blank before it and a digit before that, so no line begins
  // there.
  return u_isdigit(signOf(cell - 2)) && (cells[cell].kind == Cell::Icon || u_isalpha(signOf(cell)));
}
