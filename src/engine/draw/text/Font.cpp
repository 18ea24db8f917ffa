/*
 * Loads the list of fonts, opens each file with HarfBuzz and picks faces for those who ask.
 * LoadFonts fills one shelf for the whole program, and then has the glyph atlas load its baked
 * letters under the same numbering. FindFont and FindFallbackFont search that shelf and load it
 * first if nobody has. Nothing here locks, so loading must not run beside a search.
 */
#include "engine/draw/text/Font.h"

#include <hb-ot.h>
#include <hb.h>

#include <boost/json.hpp>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "engine/JsonFault.h"
#include "engine/Log.h"
#include "engine/draw/text/FontFace.h"
#include "engine/draw/text/GlyphAtlas.h"

namespace {
struct Shelf {
  // The usable fonts of the current list, in its order, which decides between equals. They point
  // into `all`, whose growth moves only the owning pointers and not the fonts.
  std::vector<const Font*> fonts;
  /// Also those of earlier lists: layouts may still hold them.
  std::vector<std::unique_ptr<Font>> all;
  // Set when loading is tried, not when it succeeds, so that a broken list is not read again at
  // each search.
  bool loaded = false;
};

Shelf& TheShelf() {
  // Never destroyed: the glyph atlas's worker may be reading a font when the program ends.
  static Shelf& shelf = *new Shelf;
  return shelf;
}

const Shelf& LoadedShelf() {
  if (!TheShelf().loaded) LoadFonts("build/content/fonts");
  return TheShelf();
}

// Null if the file can't be read or holds no glyphs, which is how HarfBuzz shows that it isn't a
// font.
std::unique_ptr<Font::Face> Open(const std::string& path) {
  hb_blob_t* file = hb_blob_create_from_file_or_fail(path.c_str());
  if (!file) return nullptr;
  hb_face_t* face = hb_face_create(file, 0);
  auto opened = std::make_unique<Font::Face>();
  opened->file = file;
  opened->shaper = hb_font_create(face);
  const unsigned units = hb_face_get_upem(face);
  const bool usable = hb_face_get_glyph_count(face) > 0;
  // The shaper keeps its own reference to the face, so this one can go. If the face isn't usable,
  // the destructor of `opened` frees the rest.
  hb_face_destroy(face);
  if (!usable) return nullptr;
  opened->unitsPerSize = float(units);
  hb_position_t height = 0;
  // HarfBuzz measures in font units unless told otherwise. Capitals 700 high of 1000 units give
  // 0.35, which is also what stays when the font doesn't tell.
  if (hb_ot_metrics_get_position(opened->shaper, HB_OT_METRICS_TAG_CAP_HEIGHT, &height) &&
      height > 0)
    opened->capitalsMiddle = float(height) / float(units) / 2;
  hb_font_make_immutable(opened->shaper);
  for (unsigned sign = 0; sign < opened->early.size(); ++sign) {
    hb_codepoint_t glyph;
    opened->early[sign] = hb_font_get_nominal_glyph(opened->shaper, sign, &glyph);
  }
  return opened;
}
}  // namespace

Font::Face::~Face() {
  hb_font_destroy(shaper);
  hb_blob_destroy(file);
}

Font::Font(std::unique_ptr<Face> face) : _face(std::move(face)) {}
Font::~Font() = default;

const std::string& Font::Name() const {
  return _face->name;
}
float Font::CapitalsMiddle() const {
  return _face->capitalsMiddle;
}
int Font::Index() const {
  return _face->index;
}

// Signs below 0x300 are answered from the table that Open filled, the others by the font itself.
bool Font::Has(char32_t sign) const {
  if (sign < _face->early.size()) return _face->early[sign];
  hb_codepoint_t glyph;
  return hb_font_get_nominal_glyph(_face->shaper, sign, &glyph);
}

// False also when just one font is missing or the baked letters don't fit, though the remaining
// fonts can then be used. If the list itself is broken, it returns before the shelf is cleared and
// the earlier fonts stay.
bool LoadFonts(const std::string& folder) {
  namespace json = boost::json;
  Shelf& shelf = TheShelf();
  shelf.loaded = true;
  const std::string list = folder + "/Fonts.jsonc";
  std::ifstream file(list, std::ios::binary);
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  json::parse_options options;
  options.allow_comments = options.allow_trailing_commas = true;
  json::error_code error;
  const json::value content = json::parse(text, error, {}, options);
  const json::object* whole = content.if_object();
  const json::value* entries = whole ? whole->if_contains("fonts") : nullptr;
  if (error || !entries || !entries->is_array()) {
    LogError("no fonts: {}: {}", list,
             !file   ? "can't be read"
             : error ? JsonFault(text, options)
                     : "isn't a list of fonts");
    return false;
  }

  shelf.fonts.clear();
  const int first = int(shelf.all.size());
  bool complete = true;
  for (const json::value& value : entries->get_array()) {
    const json::object entry = value.is_object() ? value.get_object() : json::object();
    const auto field = [&](std::string_view name) {
      const json::value* found = entry.if_contains(name);
      return found ? *found : json::value();
    };
    const json::value source = field("file");
    // Only the file's name counts, as everything lies in one folder: `latin/A.ttf` is looked for
    // as `A.ttf`.
    const std::string name =
        source.is_string() ? std::filesystem::path(std::string(source.get_string())).filename()
                           : "";
    std::unique_ptr<Font::Face> face = Open(folder + "/" + name);
    if (!face) {
      LogError("font {} is missing in {}: another takes its place", name, folder);
      complete = false;
      face = std::make_unique<Font::Face>();
    }
    const bool usable = face->file != nullptr;
    face->name = name;
    if (const json::value family = field("family"); family.is_string())
      face->family = family.get_string();
    if (const json::value weight = field("weight"); weight.is_int64())
      face->weight = int(weight.get_int64());
    face->italic = field("italic") == true;
    face->fallback = field("fallback") == true;
    if (const json::value thicken = field("thicken"); thicken.is_double())
      face->thicken = float(thicken.get_double());
    // One that is missing keeps its place, because the baked letters are counted by it.
    face->index = int(shelf.all.size());
    // A missing font is kept in `all` for its number but stays out of `fonts`, so no search
    // returns it.
    shelf.all.push_back(std::make_unique<Font>(std::move(face)));
    if (usable) shelf.fonts.push_back(shelf.all.back().get());
  }
  // Numbers go on from earlier lists. When a list of 4 is loaded a second time, `first` is 4 and
  // the atlas adds 4 to each baked font number. The atlas is asked before `complete`, so a missing
  // font doesn't keep the letters from loading.
  const int count = int(shelf.all.size()) - first;
  return GlyphAtlas::Shared().Load(folder + "/Glyphs.bin", first, count) && complete;
}

// Each font gets a penalty and the lowest wins; of equals, the first in the list. For weight 600,
// a face of 500 costs 2 * 100 + 1 = 201 and one of 700 costs 200, so the heavier is taken. An
// unknown family adds the same 100000 to all, and a face that isn't a fallback is then preferred.
const Font* FindFont(std::string_view family, int weight, bool italic, bool* slant) {
  const Font* best = nullptr;
  int bestAway = 0;
  for (const Font* font : LoadedShelf().fonts) {
    const Font::Face& face = font->Inside();
    // The family counts most, then upright or italic, then the weight. Of two equally near the
    // heavier one is easier to read.
    const int away = (face.family == family ? 0 : 100000) + (face.fallback ? 10000 : 0) +
                     (face.italic == italic ? 0 : 5000) + 2 * std::abs(face.weight - weight) +
                     (face.weight < weight ? 1 : 0);
    if (best && away >= bestAway) continue;
    best = font;
    bestAway = away;
  }
  if (slant) *slant = best && italic && !best->Inside().italic;
  return best;
}

// A fallback without a family serves every font, one with a family only fonts of that family. The
// order of the list decides which is asked first.
const Font* FindFallbackFont(char32_t sign, const Font& lacking) {
  for (const Font* font : LoadedShelf().fonts) {
    const Font::Face& face = font->Inside();
    const bool serves = face.family.empty() || face.family == lacking.Inside().family;
    if (face.fallback && serves && font->Has(sign)) return font;
  }
  return nullptr;
}
