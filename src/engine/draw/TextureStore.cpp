/*
 * Moves pictures from memory into textures of one drawing context and deletes them there again.
 * Upload is the way in: it holds the picture's lock, claims the picture when it last belonged to
 * another store, and hands waiting changes to Send, which makes the GL calls. What can't be shown
 * goes through Fail and shares the placeholder's id. Release only notes an id under the store's
 * own lock, while DeleteReleased makes the GL call, so that one, Upload and Close need the context
 * to be current.
 */
#include "engine/draw/TextureStore.h"

#include <GLES3/gl3.h>

#include <bit>

#include "engine/Log.h"
#include "engine/draw/Texture.h"

namespace {
/// With one more column and row where a side is a power of two. Software drivers compile each
/// program anew for every mix of such sides, which stops the game for a fifth of a second: so there
/// are none. What is added repeats the other side, as the whole picture would.
Pixels WithoutPowersOfTwo(const Pixels& pixels) {
  // A loop rather than one step, because 1 becomes 2, which is a power of two as well, and only
  // then 3. 64 becomes 65 at once.
  const auto pad = [](int side) {
    while (std::has_single_bit(unsigned(side))) ++side;
    return side;
  };
  Pixels padded(pad(pixels.width), pad(pixels.height), pixels.kind);
  for (int y = 0; y < padded.height; ++y) {
    const uint8_t* row = pixels.At(0, y % pixels.height);
    // Four bytes a pixel are taken for granted here, so only `Color` pictures may come in. Send
    // checks that.
    std::copy_n(row, size_t(pixels.width) * 4, padded.At(0, y));
    for (int x = pixels.width; x < padded.width; ++x)
      std::copy_n(row + size_t(x % pixels.width) * 4, 4, padded.At(x, y));
  }
  return padded;
}
}  // namespace

// The store must be held by a shared pointer before the first Upload, which calls
// shared_from_this. The placeholder goes first, so that a failure of the second picture already
// has something to show.
std::shared_ptr<TextureStore> TextureStore::Create(bool software) {
  const std::shared_ptr<TextureStore> store(new TextureStore);
  store->_software = software;
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &store->_largest);
  // Two tones of lagoon: a developer sees it, a player isn't alarmed.
  Pixels checks(60, 60);
  for (int y = 0; y < checks.height; ++y)
    for (int x = 0; x < checks.width; ++x) {
      static constexpr uint8_t kTones[2][4] = {{0x4C, 0xBB, 0xAD, 255}, {0x2C, 0x9F, 0x9B, 255}};
      std::copy_n(kTones[(x / 10 + y / 10) % 2], 4, checks.At(x, y));
    }
  store->_own = {Texture::Create(std::move(checks), "placeholder"),
                 Texture::Create(Pixels(64, 64, Pixels::Kind::Distance), "no glyphs")};
  store->_placeholder = store->Upload(*store->_own[0]).id;
  store->_noGlyphs = store->Upload(*store->_own[1]).id;
  return store;
}

// The placeholder's id is zeroed first, because Release refuses the id that equals it. The lock is
// taken only after DeleteReleased, which locks the same mutex itself. Once `_closed` is set, ids
// that still come in are dropped: they mean nothing without the context.
void TextureStore::Close() {
  _placeholder = 0;
  _own.clear();
  DeleteReleased();
  const std::lock_guard lock(_mutex);
  _closed = true;
}

// Pictures that failed all carry the placeholder's id, so letting go of one of them must not
// delete it for the others.
void TextureStore::Release(uint32_t id) {
  const std::lock_guard lock(_mutex);
  if (!_closed && id != _placeholder) _released.push_back(id);
}

void TextureStore::DeleteReleased() {
  const std::lock_guard lock(_mutex);
  if (!_released.empty()) glDeleteTextures(GLsizei(_released.size()), _released.data());
  _released.clear();
}

// Expects the picture's lock to be held. The waiting pixels are dropped, and since the picture
// already belongs to this store, the next Upload returns the placeholder without a second log
// line.
void TextureStore::Fail(const Texture& texture, const std::string& why) const {
  texture._id = _placeholder;
  texture._used = {1, 1};
  texture._changes.clear();
  texture._smaller.clear();
  texture._kept = Texture::Kept::Whole;
  LogError("the picture {} can't be drawn: {}", texture.Name(), why);
}

TextureStore::Uploaded TextureStore::Upload(const Texture& texture) {
  if (texture._kept == Texture::Kept::Size) texture.Restore(true);
  const std::lock_guard lock(texture._mutex);
  // True at the first upload and again when the picture moves to a new window. The old id is a
  // number of the other context, so it is forgotten and the picture is sent anew.
  if (texture._store.get() != this) {
    const bool wasShown = std::exchange(texture._store, shared_from_this()) != nullptr;
    texture._id = 0;
    const std::vector<Texture::Change>& changes = texture._changes;
    // A picture new to this store can be sent only if its first change is the whole of it. After
    // an earlier window that pixel data is gone, and a later Update may have left just a part,
    // which the comparison of sizes finds. A halved picture 100 wide must bring 50 here.
    if (texture._width <= 0 || texture._height <= 0)
      Fail(texture, "it is empty");
    else if (texture._width > _largest || texture._height > _largest)
      Fail(texture, fmt::format("{} x {} pixels, and this device takes {}", texture._width,
                                texture._height, _largest));
    else if (changes.empty() && !wasShown)
      Fail(texture, "its file is damaged");
    else if (changes.empty() ||
             changes[0].pixels.width != texture._width >> int(texture.IsHalved()) ||
             changes[0].pixels.height != texture._height >> int(texture.IsHalved()))
      Fail(texture, "it was lost with the window that it was shown in");
  }
  // Changes to a failed picture are not sent, or they would be painted into the shared
  // placeholder. The test for 0 lets the placeholder itself through, whose id and `_placeholder`
  // are both still 0.
  if (!texture._changes.empty() && (texture._id == 0 || texture._id != _placeholder)) Send(texture);
  return {texture._id, texture._used};
}

void TextureStore::Restore(const Texture& texture, bool waits) {
  texture.Restore(waits);
}

void TextureStore::Send(const Texture& texture) {
  const bool color = texture._kind == Pixels::Kind::Color, first = texture._id == 0;
  const GLenum format = color ? GL_RGBA : GL_RED;
  // Errors left by earlier calls are cleared, so that the one read at the end belongs to this
  // upload.
  while (glGetError() != GL_NO_ERROR) {
  }
  // A unit that no program reads: the others are in use while a frame is drawn.
  glActiveTexture(GL_TEXTURE16);
  if (first) glGenTextures(1, &texture._id);
  glBindTexture(GL_TEXTURE_2D, texture._id);
  // Rows lie in memory without gaps. With GL's default of 4, a `Distance` row of 65 bytes would be
  // read as 68 and the picture would shear.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  if (first) {
    // Blending two sizes costs a processor a third more.
    const GLint smaller = _software ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, color ? smaller : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // GL must not look for sizes that were never given: a texture that lacks one of its levels
    // counts as incomplete and can't be sampled.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, GLint(texture._smaller.size()));
    Pixels& whole = texture._changes[0].pixels;
    const auto isPowerOfTwo = [](int side) { return std::has_single_bit(unsigned(side)); };
    // A picture of 64 x 100 becomes 65 x 100 and `_used` becomes 64/65 and 1, so that drawing
    // leaves out the added column. The level below 65 is 32 wide, the same as below 64, so the
    // smaller sizes still fit.
    if (color && _software && (isPowerOfTwo(whole.width) || isPowerOfTwo(whole.height))) {
      const Vec2 size{float(whole.width), float(whole.height)};
      whole = WithoutPowersOfTwo(whole);
      texture._used = {size.x / float(whole.width), size.y / float(whole.height)};
    }
    glTexImage2D(GL_TEXTURE_2D, 0, color ? GL_RGBA8 : GL_R8, whole.width, whole.height, 0, format,
                 GL_UNSIGNED_BYTE, whole.bytes.data());
    for (size_t i = 0; i < texture._smaller.size(); ++i) {
      const Pixels& step = texture._smaller[i];
      glTexImage2D(GL_TEXTURE_2D, GLint(i) + 1, GL_RGBA8, step.width, step.height, 0, format,
                   GL_UNSIGNED_BYTE, step.bytes.data());
    }
    texture._smaller = {};
  }
  for (size_t i = first ? 1 : 0; i < texture._changes.size(); ++i) {
    const auto& [x, y, pixels] = texture._changes[i];
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, pixels.width, pixels.height, format, GL_UNSIGNED_BYTE,
                    pixels.bytes.data());
  }
  // The smaller sizes that came along suffice for a whole picture alone. Once a part was replaced
  // they are out of date and the card makes them again.
  if (color && texture._changes.size() > size_t(first)) glGenerateMipmap(GL_TEXTURE_2D);
  texture._changes = {};
  const GLenum error = glGetError();
  // Only a first upload can end in the placeholder. The new id is deleted before Fail overwrites
  // it.
  if (error == GL_NO_ERROR || !first) return;
  glDeleteTextures(1, &texture._id);
  Fail(texture, error == GL_OUT_OF_MEMORY ? "there is no memory left for it"
                                          : fmt::format("driver error {:#x}", error));
}
