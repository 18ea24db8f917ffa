// Copies the game's fonts into the built content and draws their usual letters into the glyph
// atlas.
//   fontbaker Fonts.jsonc folder [texts.json...]
// Does nothing when the folder was made from the same inputs. Two builds may run it at once.
#include <fcntl.h>
#include <ft2build.h>
#include <hb.h>
#include <sys/file.h>
#include <unistd.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <atomic>
#include <boost/json.hpp>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <future>
#include <iterator>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/JsonFault.h"
#include "engine/draw/text/DistanceField.h"
#include "engine/draw/text/GlyphAtlas.h"

namespace fs = std::filesystem;
namespace json = boost::json;

namespace {
// Binary mode keeps the bytes as they are, which both the hash and the copied fonts need.
std::string Read(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error("can't read " + path.string());
  return {std::istreambuf_iterator<char>(file), {}};
}

/// A reader sees the old file or the new one, never half of one.
void Write(const fs::path& path, std::string_view bytes) {
  // The half-written file lies beside its target, so the rename stays within one file system and
  // replaces the old file in one step.
  const fs::path half = path.string() + ".new";
  std::ofstream file(half, std::ios::binary | std::ios::trunc);
  file.write(bytes.data(), std::streamsize(bytes.size()));
  // Closing flushes the last bytes, so a full disk shows up in the check below, before the old
  // file is replaced.
  file.close();
  if (!file) throw std::runtime_error("can't write " + half.string());
  fs::rename(half, path);
}

// FNV-1a over the bytes, followed by their number. Without the length, "ab" and "c" would give the
// same hash as "a" and "bc".
void Mix(uint64_t& hash, std::string_view bytes) {
  for (const unsigned char byte : bytes) hash = (hash ^ byte) * 1099511628211u;
  hash = (hash ^ bytes.size()) * 1099511628211u;
}

// One glyph to draw. The font is an index into the list of fonts; Collect leaves the field empty
// and Draw fills it in.
struct Work {
  uint32_t font, glyph;
  DistanceField field;
};

/// The glyph of a character, and the one that takes its place among capitals.
void Collect(const std::string& bytes, uint32_t font, const std::set<char32_t>& signs,
             std::vector<Work>& work) {
  // HarfBuzz reads the font straight from these bytes without copying them, so they must outlive
  // the blob, which is released at the end of this function.
  hb_blob_t* blob = hb_blob_create(bytes.data(), unsigned(bytes.size()), HB_MEMORY_MODE_READONLY,
                                   nullptr, nullptr);
  hb_face_t* face = hb_face_create(blob, 0);
  hb_font_t* shaper = hb_font_create(face);
  hb_buffer_t* buffer = hb_buffer_create();
  // Switches the feature "case" on from the first character to the end of the buffer.
  const hb_feature_t capitals{HB_TAG('c', 'a', 's', 'e'), 1, 0, unsigned(-1)};
  std::set<uint32_t> glyphs;
  for (const char32_t sign : signs) {
    hb_codepoint_t glyph;
    // A sign that this font lacks is passed over; another font may still have it.
    if (!hb_font_get_nominal_glyph(shaper, sign, &glyph)) continue;
    glyphs.insert(glyph);
    // Shaping leaves glyphs in the buffer, so it has to be emptied before the next sign goes in.
    hb_buffer_reset(buffer);
    hb_buffer_add_codepoints(buffer, reinterpret_cast<const hb_codepoint_t*>(&sign), 1, 0, 1);
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(shaper, buffer, &capitals, 1);
    unsigned count;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    // After shaping, codepoint holds a glyph index and no longer a character. If the feature
    // changed nothing it is the nominal glyph again, and the set drops it.
    for (unsigned i = 0; i < count; ++i) glyphs.insert(infos[i].codepoint);
  }
  hb_buffer_destroy(buffer);
  hb_font_destroy(shaper);
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  for (const uint32_t glyph : glyphs) work.push_back({font, glyph, {}});
}

// Three threads share the work by taking the next index from one counter. Each element is written
// by the one thread that drew its index, so no lock is needed. The vector must not grow meanwhile.
void Draw(std::vector<Work>& work, const std::vector<std::string>& fonts) {
  std::atomic<size_t> next = 0;
  const auto draw = [&] {
    // Each thread has its own library and faces, because FreeType's objects can't be used by
    // several threads at once.
    FT_Library library;
    if (FT_Init_FreeType(&library) != 0) throw std::runtime_error("FreeType doesn't start");
    std::vector<FT_Face> faces(fonts.size());
    for (size_t i; (i = next++) < work.size();) {
      Work& letter = work[i];
      FT_Face& face = faces[letter.font];
      const std::string& bytes = fonts[letter.font];
      // A face is opened when its first letter comes up, so fonts without letters, including
      // missing ones with no bytes, are never opened. FreeType keeps pointing into the bytes,
      // which have to stay in place.
      if (!face && FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(bytes.data()),
                                      FT_Long(bytes.size()), 0, &face) != 0)
        throw std::runtime_error("font " + std::to_string(letter.font) + " is damaged");
      letter.field =
          DrawDistanceField(face, letter.glyph, int(GlyphAtlas::kSize), int(GlyphAtlas::kRange));
    }
    // This also closes the faces opened from the library.
    FT_Done_FreeType(library);
  };
  std::vector<std::future<void>> threads;
  for (int i = 0; i < 3; ++i) threads.push_back(std::async(std::launch::async, draw));
  // Passes on what a thread threw. The futures that are left still wait for their threads when the
  // vector is destroyed, so none outlives the work it uses.
  for (auto& thread : threads) thread.get();
}

/// In rows, tall letters first.
std::string Pack(std::vector<Work>& work, uint64_t inputs) {
  // Tall letters first keeps little space from being wasted below the shorter ones in a row. The
  // stable sort leaves equal heights in their order, so the same inputs give the same atlas.
  std::stable_sort(work.begin(), work.end(),
                   [](const Work& a, const Work& b) { return a.field.height > b.field.height; });
  constexpr int kSide = GlyphAtlas::kSide, kWidth = kSide - GlyphAtlas::kMargin;
  std::string texels(size_t(kSide) * kSide, '\0');
  std::vector<BakedGlyphs::Letter> letters;
  int x = 0, y = 0, row = 0;
  for (const auto& [font, glyph, field] : work) {
    // Starts a new row when the letter doesn't fit: with 30 columns left, one of 40 goes to x 0
    // below the tallest letter of this row.
    if (x + field.width > kWidth) {
      x = 0;
      y += row;
      row = 0;
    }
    if (field.width > kWidth || y + field.height > kSide)
      throw std::runtime_error("the letters don't fit into the atlas: bake fewer");
    for (int line = 0; line < field.height; ++line)
      std::copy_n(&field.texels[size_t(line) * field.width], field.width,
                  &texels[size_t(y + line) * kSide + x]);
    letters.push_back({font, glyph, int16_t(field.left), int16_t(field.top), uint16_t(x),
                       uint16_t(y), uint16_t(field.width), uint16_t(field.height)});
    // A letter without columns keeps its entry in the table but takes no room.
    if (field.width == 0) continue;
    // One texel stays free to the right and below. After a letter of 10 by 12 at x 0 the next
    // starts at 11, and the row is at least 13 high.
    x += field.width + 1;
    row = std::max(row, field.height + 1);
  }
  BakedGlyphs head;
  head.side = kSide;
  // The free texel below the last row may reach one past the side, hence the limit.
  head.rows = uint32_t(std::min(kSide, y + row));
  head.count = uint32_t(letters.size());
  head.size = GlyphAtlas::kSize;
  head.range = GlyphAtlas::kRange;
  head.inputs = inputs;
  // The file is the head, the table of letters and then the rows in use, all as they lie in
  // memory. A reader needs the same layout of the structs.
  std::string file(reinterpret_cast<const char*>(&head), sizeof head);
  file.append(reinterpret_cast<const char*>(letters.data()), letters.size() * sizeof letters[0]);
  file.append(texels, 0, size_t(head.rows) * kSide);
  std::printf("%u letters in %u of %d rows\n", head.count, head.rows, kSide);
  return file;
}

// Decodes one UTF-8 character and moves on by at least a byte, so a loop over a text ends; the
// position must lie inside the text. For the bytes C3 A9 the lead gives 3, and 3 * 64 + 0x29 is
// 0xE9. A sequence cut off by the end of the text yields what was read so far.
char32_t NextSign(std::string_view text, size_t& at) {
  const auto lead = static_cast<unsigned char>(text[at++]);
  if (lead < 0x80) return lead;
  int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
  char32_t sign = lead & (0x3F >> more);
  for (; more > 0 && at < text.size(); --more) sign = sign << 6 | (text[at++] & 0x3F);
  return sign;
}

void Bake(const fs::path& list, const fs::path& folder, const std::vector<std::string>& texts) {
  const std::string source = Read(list);
  json::parse_options options;
  options.allow_comments = options.allow_trailing_commas = true;
  json::error_code error;
  const json::value content = json::parse(source, error, {}, options);
  if (error) throw std::runtime_error(list.string() + ": " + JsonFault(source, options));

  uint64_t inputs = 14695981039346656037u;
  Mix(inputs, source);
  // The sources of the baker and of the distance field count as inputs, so a change to how letters
  // are drawn has them drawn again.
  Mix(inputs, Read(BAKER_SOURCE));
  Mix(inputs, Read(DISTANCE_FIELD_SOURCE));
  std::set<char32_t> signs;
  for (const json::value& range : content.at("baked").as_array()) {
    const std::string text(range.as_string());
    // The numbers are hexadecimal, and stoul stops at the dash: "41-5A" gives 26 signs, "20AC"
    // just one.
    const auto first = char32_t(std::stoul(text, nullptr, 16));
    const size_t dash = text.find('-');
    const auto last =
        dash == text.npos ? first : char32_t(std::stoul(text.substr(dash + 1), nullptr, 16));
    for (char32_t sign = first; sign <= last; ++sign) signs.insert(sign);
  }
  for (const std::string& path : texts) {
    const std::string text = Read(path);
    // The file is taken as plain text and not parsed, so the signs of its keys and punctuation are
    // collected as well.
    for (size_t at = 0; at < text.size();) signs.insert(NextSign(text, at));
  }
  // The signs are hashed instead of the texts: a reworded text that brings no new sign leaves the
  // hash alone and causes no new bake.
  for (const char32_t sign : signs) Mix(inputs, std::to_string(uint32_t(sign)));

  std::vector<std::string> fonts;
  std::vector<Work> work;
  const json::array& entries = content.at("fonts").as_array();
  for (const json::value& entry : entries) {
    const fs::path file(std::string(entry.at("file").as_string()));
    // Added before the check, so a missing font leaves an empty string and the indexes still match
    // those of the entries.
    fonts.emplace_back();
    // The client goes on without a font, so the build does as well.
    if (!fs::exists(file)) {
      std::fprintf(stderr, "warning: no %s: install the packages of %s\n", file.c_str(),
                   list.c_str());
      continue;
    }
    fonts.back() = Read(file);
    // A missing font adds nothing to the hash, so installing it later changes the hash and starts
    // a new bake.
    Mix(inputs, fonts.back());
  }

  fs::create_directories(folder);
  // Taken before the old atlas is looked at. A second build waits here, then finds the hash it
  // wants and returns. The lock lasts until the process ends.
  const int lock = open((folder / ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
  if (lock < 0 || flock(lock, LOCK_EX) != 0)
    throw std::runtime_error("can't lock " + folder.string());
  const fs::path target = folder / "Glyphs.bin";
  if (std::ifstream old(target, std::ios::binary); old) {
    BakedGlyphs head;
    // A file too short to hold a head fails the read and is baked anew, like one with another
    // hash.
    if (old.read(reinterpret_cast<char*>(&head), sizeof head) && head.inputs == inputs) return;
  }
  for (size_t i = 0; i < fonts.size(); ++i) {
    if (fonts[i].empty()) continue;
    // Only the file name is kept, so all fonts land directly in the folder wherever they came
    // from.
    Write(folder / fs::path(std::string(entries[i].at("file").as_string())).filename(), fonts[i]);
    // A font not marked as baked is still copied, but none of its letters go into the atlas.
    if (const json::value* baked = entries[i].as_object().if_contains("baked");
        baked && baked->as_bool())
      Collect(fonts[i], uint32_t(i), signs, work);
  }
  Draw(work, fonts);
  // Drawing and packing come before the atlas is replaced. If either throws, the old one stays
  // with its old hash, and the next run tries again.
  const std::string glyphs = Pack(work, inputs);
  Write(folder / "Fonts.jsonc", source);
  Write(target, glyphs);  // last: it says that all is there
}
}  // namespace

// Returns 2 for too few arguments, 1 when the bake fails, and 0 otherwise, also when a font was
// missing or nothing had to be done.
int main(int count, char** arguments) {
  if (count < 3) {
    std::fprintf(stderr, "fontbaker Fonts.jsonc folder [texts.json...]\n");
    return 2;
  }
  try {
    Bake(arguments[1], arguments[2], {arguments + 3, arguments + count});
  } catch (const std::exception& e) {
    std::fprintf(stderr, "fontbaker: %s\n", e.what());
    return 1;
  }
}
