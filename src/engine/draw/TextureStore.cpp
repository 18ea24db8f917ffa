#include "engine/draw/TextureStore.h"

#include <GLES3/gl3.h>

#include "engine/Log.h"
#include "engine/draw/Texture.h"

TextureStore::TextureStore() {
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &_largest);
  // Two tones of lagoon: a developer sees it, a player isn't alarmed.
  constexpr uint32_t A = 0xFFADBB4C, B = 0xFF9B9F2C;
  constexpr uint32_t Checks[] = {A, B, A, B, B, A, B, A, A, B, A, B, B, A, B, A};
  glGenTextures(1, &_placeholder);
  glBindTexture(GL_TEXTURE_2D, _placeholder);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 4, 4, 0, GL_RGBA, GL_UNSIGNED_BYTE, Checks);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

void TextureStore::Close() {
  DeleteReleased();
  glDeleteTextures(1, &_placeholder);
  const std::lock_guard lock(_mutex);
  _closed = true;
}

void TextureStore::Release(uint32_t id) {
  const std::lock_guard lock(_mutex);
  if (!_closed && id != _placeholder) _released.push_back(id);
}

void TextureStore::DeleteReleased() {
  const std::lock_guard lock(_mutex);
  if (!_released.empty()) glDeleteTextures(GLsizei(_released.size()), _released.data());
  _released.clear();
}

uint32_t TextureStore::Fail(const Texture& texture, const std::string& why) const {
  LogError("the picture {} can't be drawn: {}", texture.Name(), why);
  return _placeholder;
}

uint32_t TextureStore::Upload(const Texture& texture) {
  const std::lock_guard lock(texture._mutex);
  if (texture._changes.empty() && texture._store.get() == this) return texture._id;

  const bool first = texture._store.get() != this;
  if (first) {
    texture._store = shared_from_this();
    texture._id = _placeholder;
    if (texture._width > _largest || texture._height > _largest) {
      texture._changes.clear();
      return Fail(texture, fmt::format("{} x {} pixels, this device takes {}", texture._width,
                                       texture._height, _largest));
    }
    if (texture._width <= 0 || texture._height <= 0) {
      texture._changes.clear();
      return Fail(texture, "it is empty");
    }
    const bool whole = !texture._changes.empty() &&
                       texture._changes[0].pixels.width == texture._width &&
                       texture._changes[0].pixels.height == texture._height;
    if (!whole) {
      texture._changes.clear();
      return Fail(texture, "it was lost with the window that it was drawn in");
    }
  } else if (texture._id == _placeholder) {
    texture._changes.clear();
    return _placeholder;
  }

  const bool color = texture._kind == Pixels::Kind::Color;
  const GLenum format = color ? GL_RGBA : GL_RED;
  while (glGetError() != GL_NO_ERROR) {
  }
  GLuint id = texture._id;
  if (first) {
    glGenTextures(1, &id);
    glBindTexture(GL_TEXTURE_2D, id);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                    color ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // Smaller ones would mix neighbours in an atlas.
    if (color) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 2);
  } else {
    glBindTexture(GL_TEXTURE_2D, id);
  }
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  bool whole = first;
  for (const Texture::Change& change : texture._changes) {
    const Pixels& pixels = change.pixels;
    if (whole)
      glTexImage2D(GL_TEXTURE_2D, 0, color ? GL_RGBA8 : GL_R8, pixels.width, pixels.height, 0,
                   format, GL_UNSIGNED_BYTE, pixels.bytes.data());
    else
      glTexSubImage2D(GL_TEXTURE_2D, 0, change.x, change.y, pixels.width, pixels.height, format,
                      GL_UNSIGNED_BYTE, pixels.bytes.data());
    whole = false;
  }
  if (color) glGenerateMipmap(GL_TEXTURE_2D);
  texture._changes.clear();
  texture._changes.shrink_to_fit();
  if (const GLenum error = glGetError(); error != GL_NO_ERROR && first) {
    glDeleteTextures(1, &id);
    return Fail(texture, error == GL_OUT_OF_MEMORY ? std::string("no memory is left for it")
                                                   : fmt::format("driver error {:#x}", error));
  }
  texture._id = id;
  return id;
}
