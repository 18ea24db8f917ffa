#pragma once

#include <cstdint>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/Math.h"
#include "engine/draw/AlphaMap.h"

class TextureStore;

/// Pixels in memory, rows from the top down.
struct Pixels {
  /// `Color`: 4 bytes a pixel, red first, not multiplied by alpha. `Distance`: 1 byte, the distance
  /// from a glyph's edge; the middle value is the edge, more is inside.
  enum class Kind : uint8_t { Color, Distance };

  Kind kind = Kind::Color;
  int width = 0, height = 0;
  std::vector<uint8_t> bytes;

  Pixels() = default;
  Pixels(int width, int height, Kind kind = Kind::Color);
  int BytesPerPixel() const { return kind == Kind::Color ? 4 : 1; }
  uint8_t* At(int x, int y) { return &bytes[(size_t(y) * width + x) * BytesPerPixel()]; }
  const uint8_t* At(int x, int y) const {
    return &bytes[(size_t(y) * width + x) * BytesPerPixel()];
  }
};

/// A picture on the graphics card: an atlas, a page of glyphs or a pattern. Made from pixels on any
/// thread and without a window; whoever draws uploads it, frees it after its last user is gone, and
/// puts a placeholder where that fails. Colours are multiplied by alpha on the way, so that edges
/// stay clean when pictures are scaled.
///
/// Pictures are drawn for a screen 1080 wide. On one of half that, hardly any is ever read in its
/// full size, which is three quarters of its memory. So there a picture is halved: it keeps its
/// file and its smaller sizes, and gets the full one back when it is first shown larger.
class Texture {
 public:
  /// What there is of a picture, beside its file. `Size`: no pixels until it is drawn, for a game
  /// that nobody watches.
  enum class Kept : uint8_t { Whole, Half, Size };

  /// `name` is for the log: the key or file that it comes from.
  static std::shared_ptr<Texture> Create(Pixels pixels, std::string name);
  /// From a PNG file. None if it can't be read.
  static std::shared_ptr<Texture> Read(std::string file, std::string name, std::string& error);
  /// While somebody holds this, `Read` unpacks one picture where it has unpacked the last.
  static std::shared_ptr<void> ExpectReading();
  /// For the pictures that are read from now on.
  static void Keep(Kept kept);
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  int Width() const { return _width; }
  int Height() const { return _height; }
  Pixels::Kind Kind() const { return _kind; }
  const std::string& Name() const { return _name; }

  const AlphaMap& Alphas() const { return _alphas; }
  /// For the thread that draws.
  bool IsHalved() const { return _kept == Kept::Half; }

  /// Not for pictures from `Read`. Replaces a part, its upper left at x, y. Visible from the next
  /// drawn frame. Updates that are partly outside are refused with a line in the log.
  void Update(int x, int y, const Pixels& part);

  /// How many texels from the edge a `Distance` texture still knows the distance.
  float spread = 8;

 private:
  friend class TextureStore;
  struct Change {
    int x = 0, y = 0;
    Pixels pixels;
  };

  Texture() = default;
  /// Has another thread decode the whole picture, and takes that over once it is there.
  void Restore(bool waits) const;

  int _width = 0, _height = 0;
  Pixels::Kind _kind = Pixels::Kind::Color;
  std::string _name;
  mutable AlphaMap _alphas;
  mutable Kept _kept = Kept::Whole;
  mutable std::string _file;
  mutable std::future<std::shared_ptr<Texture>> _restored;
  // Not yet on the graphics card; the first one is the whole picture.
  mutable std::mutex _mutex;
  mutable std::vector<Change> _changes;
  // Each half the size of the one before, for when the whole picture is drawn small.
  mutable std::vector<Pixels> _smaller;
  // Its number on the graphics card, whose number that is, and what it fills of the space there.
  mutable uint32_t _id = 0;
  mutable std::shared_ptr<TextureStore> _store;
  mutable Vec2 _used{1, 1};
};
