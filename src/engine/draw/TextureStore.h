#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "engine/Math.h"

class Texture;

/// Textures on the graphics card, for one drawing context. Uploads what a frame needs, and deletes
/// on the drawing thread what was let go on any thread.
class TextureStore : public std::enable_shared_from_this<TextureStore> {
 public:
  struct Uploaded {
    uint32_t id = 0;
    /// The share of its space on the card that the picture fills, from the upper left.
    Vec2 used{1, 1};
  };

  /// `software`: the driver draws on the processor.
  static std::shared_ptr<TextureStore> Create(bool software);
  /// The context goes: what is still in use is lost with it.
  void Close();

  /// With all changes. What can't be uploaded gets the placeholder, after one line in the log.
  Uploaded Upload(const Texture& texture);
  /// A halved texture gets its full size back: a few frames from now, unless the caller waits.
  static void Restore(const Texture& texture, bool waits);
  Uploaded Placeholder() const { return {_placeholder}; }
  /// For the glyphs' unit when a run has none.
  Uploaded NoGlyphs() const { return {_noGlyphs}; }

  void Release(uint32_t id);
  void DeleteReleased();

 private:
  TextureStore() = default;
  void Send(const Texture& texture);
  void Fail(const Texture& texture, const std::string& why) const;

  int _largest = 0;
  bool _software = false;
  uint32_t _placeholder = 0, _noGlyphs = 0;
  std::vector<std::shared_ptr<Texture>> _own;
  std::mutex _mutex;
  std::vector<uint32_t> _released;
  bool _closed = false;
};
