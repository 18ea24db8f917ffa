/*
 * Keeps letters as distance pictures in one big square of texels and tells where each is. Load
 * fills the upper rows with baked letters. Find looks a glyph up and orders an absent one from
 * LetterWorker, which draws on its own thread. Version collects what was finished, places it below
 * the baked rows and raises the number by which users notice. Only the worker's queues are locked:
 * all calls to the atlas have to come from one thread at a time.
 */
#include "engine/draw/text/GlyphAtlas.h"

#include <ft2build.h>
#include <hb.h>
#include FT_FREETYPE_H

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <fstream>
#include <mutex>
#include <thread>

#include "engine/Background.h"
#include "engine/Log.h"
#include "engine/draw/text/DistanceField.h"
#include "engine/draw/text/Font.h"
#include "engine/draw/text/FontFace.h"

namespace {
/// Draws letters one after another on a thread of its own, which begins with the first.
class LetterWorker {
 public:
  // Serves as order and as result. `round` travels along unchanged, so that Collect can tell
  // letters that were ordered before the atlas was emptied.
  struct Letter {
    const Font* font = nullptr;
    uint32_t glyph = 0;
    uint32_t round = 0;
    DistanceField field;
  };

  // A letter in progress is finished first; orders still waiting are dropped.
  ~LetterWorker() {
    {
      std::scoped_lock lock(_mutex);
      _stop = true;
    }
    _wake.notify_one();
    if (_thread.joinable()) _thread.join();
  }

  void Order(const Font& font, uint32_t glyph, uint32_t round) {
    {
      std::scoped_lock lock(_mutex);
      // Counted before the worker can see the order, so that JobEnds can't come first.
      Background::JobBegins();
      _orders.push_back({&font, glyph, round, {}});
    }
    // The thread may look at the queue before or after the notification: it checks under the lock,
    // so the order isn't missed.
    if (!_thread.joinable()) _thread = std::thread([this] { Work(); });
    _wake.notify_one();
  }

  /// What was finished since the last call.
  bool Take(std::vector<Letter>& done) {
    // Spares the lock when nothing is ready. A value that is slightly old only delays a letter to
    // the next call, and the mutex below orders access to the letters.
    if (!_ready.load(std::memory_order_relaxed)) return false;
    std::scoped_lock lock(_mutex);
    _ready = false;
    done.clear();
    // The caller's emptied vector goes to the worker, so both keep reusing their memory.
    done.swap(_done);
    return !done.empty();
  }

 private:
  void Work() {
    FT_Library library = nullptr;
    if (FT_Init_FreeType(&library) != 0) {
      LogError("FreeType doesn't start: letters that aren't baked stay away");
      return;
    }
    std::unordered_map<const Font*, FT_Face> faces;
    std::unique_lock lock(_mutex);
    while (true) {
      _wake.wait(lock, [this] { return _stop || !_orders.empty(); });
      if (_stop) break;
      Letter letter = std::move(_orders.front());
      _orders.pop_front();
      // Drawing takes milliseconds. Without the lock, Order and Take don't have to wait for it.
      lock.unlock();
      // A face that can't be opened stays in the map as null, so the log gets one line for it and
      // its letters come back empty.
      const auto [found, isNew] = faces.try_emplace(letter.font, nullptr);
      if (isNew) {
        unsigned size = 0;
        const char* bytes = hb_blob_get_data(letter.font->Inside().file, &size);
        // FreeType reads from these bytes for as long as the face lives and doesn't copy them, so
        // the font must outlive this thread.
        if (FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(bytes), FT_Long(size), 0,
                               &found->second) != 0)
          LogError("font {} can't be drawn", letter.font->Name());
      }
      if (found->second)
        letter.field = DrawDistanceField(found->second, letter.glyph, int(GlyphAtlas::kSize),
                                         int(GlyphAtlas::kRange),
                                         letter.font->Inside().thicken * GlyphAtlas::kSize);
      lock.lock();
      _done.push_back(std::move(letter));
      _ready = true;
      Background::JobEnds();
    }
    lock.unlock();
    // Frees the faces along with the library.
    FT_Done_FreeType(library);
  }

  std::mutex _mutex;
  std::condition_variable _wake;
  std::deque<Letter> _orders;
  std::vector<Letter> _done;
  std::atomic<bool> _ready = false;
  bool _stop = false;
  std::thread _thread;
};

constexpr float kTexel = 1.f / GlyphAtlas::kSide;
// Of the size. The stroke stands in the margin.
constexpr float kStrokeHeight = 0.09f;
}  // namespace

struct GlyphAtlas::State {
  // For each font, where each glyph is in `glyphs`; these two stand for the ones that aren't there.
  static constexpr uint32_t kUnknown = 0, kOrdered = 1;
  // Values above `kOrdered` are indices into `glyphs`.
  std::vector<std::vector<uint32_t>> places;
  std::vector<Glyph> glyphs;
  // How many entries of `glyphs` outlast Forget. It includes two unused ones at the front, because
  // the indices 0 and 1 have a meaning of their own in `places`.
  uint32_t baked = 0;

  std::vector<uint8_t> texels = std::vector<uint8_t>(size_t(kSide) * kSide);
  // Rows that the graphics card doesn't have yet; at first that is the whole atlas.
  Rows changed{0, kSide};
  // Late letters fill rows below the baked ones.
  int firstRow = 0, x = 0, y = 0, rowHeight = 0;

  uint32_t version = 1;
  // Letters ordered in an earlier round have lost their place.
  uint32_t round = 0;
  std::chrono::steady_clock::time_point startedAfresh;
  std::vector<LetterWorker::Letter> done;
  Glyph stroke;
  LetterWorker worker;

  // Makes room as needed, and new entries are 0, which is `kUnknown`. The reference holds only
  // until the next call, which may move the vectors. Glyph 70000 shares the place of 65535.
  uint32_t& Place(int font, uint32_t glyph) {
    if (places.size() <= size_t(font)) places.resize(font + 1);
    auto& ofFont = places[font];
    // Fonts hold 65,536 glyphs at most; others are mistakes and share a place.
    glyph = std::min(glyph, 0xFFFFu);
    if (ofFont.size() <= glyph) ofFont.resize(glyph + 1);
    return ofFont[glyph];
  }

  void Add(int font, uint32_t glyph, int left, int top, int width, int height, int atX, int atY,
           bool rare) {
    // The index of the entry that the next line appends. The box counts upwards from the baseline:
    // a top of 30 and a height of 40 put its lower edge 10 texels below.
    Place(font, glyph) = uint32_t(glyphs.size());
    glyphs.push_back({Box{left / kSize, (top - height) / kSize, width / kSize, height / kSize},
                      Box{atX * kTexel, atY * kTexel, width * kTexel, height * kTexel}, rare});
  }

  void Changed(int first, int count) {
    // The end is worked out before `first` is overwritten. Rows 10 to 15 joined with 20 to 24 give
    // first 10 and count 14, with the gap included.
    const int end = std::max(changed.first + changed.count, first + count);
    changed.first = changed.count == 0 ? first : std::min(changed.first, first);
    changed.count = (changed.count == 0 ? first + count : end) - changed.first;
  }

  /// A bar that is solid sideways and has a letter's edge above and below.
  void DrawStroke() {
    const int height = int(kStrokeHeight * kSize + 2 * kRange + 1);
    const float middle = height / 2.f;
    for (int row = 0; row < height; ++row) {
      // Distance to the bar's edge, positive within it, coded like the letters: 0.5 is the edge.
      // That way the bar can be drawn just as they are.
      const float inside = kStrokeHeight * kSize / 2 - std::abs(row + 0.5f - middle);
      const float value = std::clamp(0.5f + inside / (2 * kRange), 0.f, 1.f);
      std::fill_n(&texels[size_t(row + 1) * kSide - kMargin], kMargin,
                  uint8_t(std::lround(value * 255)));
    }
    stroke.box = {0, -middle / kSize, 1, height / kSize};
    // A width of 0 reads one and the same column of the margin however long the stroke is.
    stroke.uv = {1 - kMargin / 2 * kTexel, 0, 0, height * kTexel};
  }

  // Drops every glyph from `baked` on. Ordered ones become unknown too, since the new round makes
  // Collect discard them on arrival and they have to be ordered again.
  void Forget() {
    ++round;
    ++version;
    for (auto& ofFont : places)
      for (uint32_t& place : ofFont)
        if (place == kOrdered || place >= baked) place = kUnknown;
    glyphs.resize(baked);
    x = rowHeight = 0;
    y = firstRow;
  }

  /// Finds room for a late letter. When there is none the late ones start afresh; not all the time,
  /// though, for a screen that shows more of them than there is room for.
  bool MakeRoom(const DistanceField& field) {
    // Letters stand side by side in rows, each row as high as its highest letter. The margin at
    // the right stays free for the stroke.
    if (x + field.width > kSide - kMargin) {
      y += rowHeight;
      x = rowHeight = 0;
    }
    if (field.width <= kSide - kMargin && y + field.height <= kSide) return true;
    const auto now = std::chrono::steady_clock::now();
    if (now - startedAfresh > std::chrono::seconds(10)) {
      startedAfresh = now;
      Forget();
    }
    // Also false right after Forget: the letter in hand is of the old round now, and the next Find
    // orders it again. Within the ten seconds it stays marked as ordered, so it isn't drawn over
    // and over.
    return false;
  }

  void Collect() {
    if (!worker.Take(done)) return;
    for (const auto& [font, glyph, orderedIn, field] : done) {
      if (orderedIn != round) continue;
      // An empty letter gets an entry without size. Otherwise Find would go on returning null for
      // it.
      if (field.width == 0) {
        Add(font->Index(), glyph, 0, 0, 0, 0, 0, 0, true);
        continue;
      }
      if (!MakeRoom(field)) continue;
      for (int line = 0; line < field.height; ++line)
        std::copy_n(&field.texels[size_t(line) * field.width], field.width,
                    &texels[size_t(y + line) * kSide + x]);
      Add(font->Index(), glyph, field.left, field.top, field.width, field.height, x, y, true);
      Changed(y, field.height);
      // One texel is left between neighbours, so that smooth sampling at a letter's border doesn't
      // pick up the next one.
      x += field.width + 1;
      rowHeight = std::max(rowHeight, field.height + 1);
    }
    ++version;
  }
};

GlyphAtlas::GlyphAtlas() : _state(std::make_unique<State>()) {
  // Fills the indices that `kUnknown` and `kOrdered` occupy, so that the first real glyph gets 2.
  _state->glyphs.resize(2);
  _state->baked = 2;
  _state->DrawStroke();
}
GlyphAtlas::~GlyphAtlas() = default;

GlyphAtlas& GlyphAtlas::Shared() {
  // Destroyed when the program ends, which waits for the worker. The fonts it may be reading have
  // to exist until then.
  static GlyphAtlas atlas;
  return atlas;
}

// Null means not yet: the first call orders the glyph, later ones just wait for it. The pointer is
// good only until the next Version or Load, which may move or drop the glyphs.
const Glyph* GlyphAtlas::Find(const Font& font, uint32_t glyph) {
  uint32_t& place = _state->Place(font.Index(), glyph);
  if (place > State::kOrdered) return &_state->glyphs[place];
  if (place == State::kUnknown) {
    place = State::kOrdered;
    _state->worker.Order(font, glyph, _state->round);
  }
  return nullptr;
}

const Glyph& GlyphAtlas::Stroke() const {
  return _state->stroke;
}

// More than a getter: letters that were finished enter the atlas only here, so it has to be called
// regularly.
uint32_t GlyphAtlas::Version() {
  _state->Collect();
  return _state->version;
}

std::span<const uint8_t> GlyphAtlas::Texels() const {
  return _state->texels;
}

GlyphAtlas::Rows GlyphAtlas::TakeChanges() {
  return std::exchange(_state->changed, {});
}

// Replaces all letters, those of an earlier file as well. If the file is refused the atlas still
// works, with each letter drawn on demand.
bool GlyphAtlas::Load(const std::string& path, int firstFont, int fonts) {
  BakedGlyphs head;
  std::ifstream file(path, std::ios::binary);
  const auto read = [&](void* to, size_t size) {
    return bool(file.read(static_cast<char*>(to), std::streamsize(size)));
  };
  std::vector<BakedGlyphs::Letter> letters;
  // Letters baked with another size, range or side would be drawn wrongly, so each has to match.
  // The limit on `count` comes before the resize, so that a damaged number can't ask for huge
  // memory.
  bool sound = read(&head, sizeof head) && head.magic == BakedGlyphs::kMagic &&
               head.side == kSide && head.rows <= kSide && head.size == kSize &&
               head.range == kRange && head.count <= 1 << 20;
  if (sound) {
    letters.resize(head.count);
    sound = read(letters.data(), letters.size() * sizeof letters[0]);
  }
  State& state = *_state;
  if (sound) {
    sound = read(state.texels.data(), size_t(head.rows) * kSide);
    // The baked rows run the full width and have overwritten the margin, so the stroke is drawn
    // again.
    state.DrawStroke();
    state.changed = {0, kSide};
  }
  // Lowered before Forget, so that earlier baked letters go as well and not only the late ones.
  state.baked = 2;
  state.Forget();
  if (!sound) {
    LogError("{} has no letters that fit this version: all are drawn when they are needed", path);
    return false;
  }
  // Entries of an unknown font or beyond the atlas are skipped; such a glyph is drawn when it is
  // needed.
  for (const auto& letter : letters)
    if (letter.font < uint32_t(fonts) && letter.x + letter.width <= kSide &&
        letter.y + letter.height <= kSide)
      state.Add(firstFont + int(letter.font), letter.glyph, letter.left, letter.top, letter.width,
                letter.height, letter.x, letter.y, false);
  // Set after the loop, so that Forget spares the letters just added and late ones begin below
  // their rows.
  state.baked = uint32_t(state.glyphs.size());
  state.firstRow = state.y = int(head.rows);
  return true;
}
