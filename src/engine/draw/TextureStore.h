#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

class Texture;

/// Textures on the graphics card, for one drawing context. Uploads what a frame needs, and deletes
/// on the drawing thread what was let go on any.
class TextureStore : public std::enable_shared_from_this<TextureStore> {
 public:
  TextureStore();
  /// The context goes: what is still in use is lost with it.
  void Close();

  /// Its number, with all changes uploaded. What can't be uploaded gets the placeholder's, after
  /// one line in the log.
  uint32_t Upload(const Texture& texture);
  uint32_t Placeholder() const { return _placeholder; }

  void Release(uint32_t id);
  void DeleteReleased();

 private:
  uint32_t Fail(const Texture& texture, const std::string& why) const;

  int _largest = 0;
  uint32_t _placeholder = 0;
  std::mutex _mutex;
  std::vector<uint32_t> _released;
  bool _closed = false;
};
