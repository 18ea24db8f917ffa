#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/Math.h"

class Texture;

/// A colour in four bytes, not multiplied by alpha.
struct Rgba {
  uint8_t r = 255, g = 255, b = 255, a = 255;

  constexpr Rgba() = default;
  constexpr Rgba(uint8_t r, uint8_t g, uint8_t b, uint8_t a) : r(r), g(g), b(b), a(a) {}
  constexpr Rgba(Color c) : r(Byte(c.r)), g(Byte(c.g)), b(Byte(c.b)), a(Byte(c.a)) {}  // NOLINT
  constexpr bool operator==(const Rgba&) const = default;

  /// 0 to 1 as a byte; what is outside is cut.
  static constexpr uint8_t Byte(float share) {
    return share > 0 ? share < 1 ? uint8_t(share * 255 + 0.5f) : 255 : 0;
  }
};

/// One corner of what a graphic draws. The graphics card gets it in this form.
struct Vertex {
  /// How the corner's triangle is filled.
  enum Fill : uint8_t {
    /// The texture times the colour.
    Picture,
    /// A glyph of a `Distance` texture: `color` inside, `outline` around.
    Glyph,
    /// The colour alone, without a texture. `uv` holds the distances from two edges, in any unit
    /// and more inside: where either falls to 0 the shape ends, smooth at every size. Leave them
    /// at `Inside` where no edge is near.
    Solid,
  };
  static constexpr float Inside = 1e6f;

  /// In the graphic's own units, y up.
  Vec2 position;
  /// In the texture, 0 to 1, y down. Beyond that the texture repeats.
  Vec2 uv;
  Rgba color;
  /// Glyphs: the outline's colour.
  Rgba outline{0, 0, 0, 0};
  /// Which of the mesh's textures; see `Mesh::Use`.
  uint8_t texture = 0;
  Fill fill = Picture;
  /// Glyphs: the outline's thickness outside the glyph's edge and the width over which the
  /// outermost edge fades, both in 255ths of the texture's spread. A shadow is the same glyph
  /// again, drawn before, moved and soft.
  uint8_t outlineWidth = 0;
  uint8_t softness = 0;
  /// Glyphs: how much bolder (or thinner) than the font draws them, in 127ths of the spread.
  int8_t weight = 0;
  /// 0 covers what is behind, 255 adds light to it.
  uint8_t glow = 0;
  /// The drawing list's: leave them.
  uint8_t clip = 0;
  uint8_t effect = 0;
};
static_assert(sizeof(Vertex) == 32);

/// What one graphic draws, in its own units. The graphic keeps it and fills it anew only when it
/// looks different; moving, fading, clipping and greying are the drawing list's work.
///
///     mesh->Clear();
///     mesh->AddPicture(sprite.texture, {0, 0, 200, 100}, sprite.uv, color);
class Mesh {
 public:
  /// A mesh holds at most this many textures: pages of glyphs and the pictures between them.
  static constexpr int MaxTextures = 8;

  void Clear();
  /// The texture's number for `Vertex::texture`. Past the limit the last one takes its place, with
  /// a line in the log.
  uint8_t Use(const std::shared_ptr<const Texture>& texture);
  /// Appends corners and triangles; the indices count from the first of these corners.
  void Add(std::span<const Vertex> vertices, std::span<const uint16_t> indices);
  /// Four corners from the lower left clockwise, as two triangles.
  void AddQuad(const std::array<Vertex, 4>& corners);
  /// The same for an upright part of a texture; `look` is all else, which the corners share.
  void AddQuad(const Vertex& look, const std::array<Vec2, 4>& places, Box uv);
  /// An upright part of a texture; without one, a rectangle of the colour.
  void AddPicture(const std::shared_ptr<const Texture>& texture, Box area, Box uv, Rgba color = {});
  /// A convex shape of one colour with smooth edges, its corners in either direction.
  void AddShape(std::span<const Vec2> corners, Rgba color);
  /// Gives every corner the colour: a graphic that only changes its tint needn't be filled anew.
  void SetColor(Rgba color);

  bool Empty() const { return _indices.empty(); }
  const std::vector<Vertex>& Vertices() const { return _vertices; }
  const std::vector<uint16_t>& Indices() const { return _indices; }
  const std::vector<std::shared_ptr<const Texture>>& Textures() const { return _textures; }
  /// The upright rectangle around all corners.
  Box Bounds() const;
  /// Some picture reaches beyond its texture and is repeated.
  bool Repeats() const { return _repeats; }
  /// All of it comes from one call of `AddShape`.
  bool IsShape() const { return _isShape; }
  /// Grows with every change, and differs between meshes.
  uint64_t Revision() const { return _revision; }
  /// The highest revision of any mesh: when it stands still, no mesh has changed.
  static uint64_t LatestRevision();

 private:
  void Changed();

  std::vector<Vertex> _vertices;
  std::vector<uint16_t> _indices;
  std::vector<std::shared_ptr<const Texture>> _textures;
  Vec2 _low, _high;
  bool _repeats = false, _isShape = false;
  uint64_t _revision = LatestRevision();
};
