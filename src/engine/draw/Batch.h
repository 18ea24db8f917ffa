#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/draw/Affine.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Mesh.h"

/// A canvas made ready for the graphics card: one list of corners and triangles, cut into as few
/// runs as the order allows. It stays from frame to frame, and only what changed is worked out
/// anew.
class Batch {
 public:
  /// What one run can bind: 12 of the 16 texture units that every phone has. The others are the
  /// materials' and the masks'.
  static constexpr int MaxTextures = 12;
  /// Kept for a page of glyphs: some drivers compile a program anew whenever the kind of texture at
  /// a unit changes, and the game stands still for a fifth of a second.
  static constexpr int GlyphUnit = MaxTextures - 1;
  static constexpr int MaxClips = 32;

  /// `Vertex::effect`, as the common program reads it.
  enum EffectBits : uint8_t { Plain = 0, Gray = 1, Silhouette = 2, Repeated = 128 };

  /// Triangles that can be drawn with one call.
  struct Run {
    uint32_t firstIndex = 0, indexCount = 0;
    /// Each at its unit; some are empty.
    std::array<std::shared_ptr<const Texture>, MaxTextures> textures;
    std::array<uint32_t, MaxClips> clips;
    uint8_t clipCount = 0;
    /// Only for a material with a program of its own, which paints one graphic at a time: where
    /// that stands, its extent and the part of the texture it shows.
    std::shared_ptr<const Material> material;
    Affine placement;
    Box bounds;
    Box part;
    std::shared_ptr<const Texture> texture;
  };
  struct Clip {
    Box area;
    uint32_t mask = 0, outerMask = 0;
    /// For a mask: its own shape. Not counted among the visible runs.
    uint32_t run = 0;
  };

  /// The triangles of one entry of the canvas.
  struct Graphic {
    uint32_t firstIndex = 0, indexCount = 0;
    uint32_t run = 0, clip = 0;
    /// One convex shape, as `Mesh::AddShape` makes it.
    bool isShape = false;
  };

  /// Brings everything up to date. Only what touches `view`, in the canvas's units, is taken in.
  void Update(Canvas& canvas, Box view);

  const std::vector<Vertex>& Vertices() const { return _vertices; }
  const std::vector<uint32_t>& Indices() const { return _indices; }
  /// The visible ones come first; the masks' follow.
  const std::vector<Run>& Runs() const { return _runs; }
  size_t VisibleRuns() const { return _visibleRuns; }
  const std::vector<Clip>& Clips() const { return _clips; }
  /// Those of the visible runs, from back to front.
  const std::vector<Graphic>& Graphics() const { return _graphics; }
  /// Corners that the last update worked out.
  int Written() const { return _written; }
  /// Grow whenever the corners or the triangles differ from before.
  uint32_t VerticesRevision() const { return _verticesRevision; }
  uint32_t IndicesRevision() const { return _indicesRevision; }

 private:
  // Where a graphic went.
  struct Place {
    uint64_t meshRevision = 0;
    uint32_t firstVertex = 0, vertexCount = 0, firstIndex = 0, indexCount = 0;
    uint32_t run = 0;
    uint8_t clip = 0;
    bool visible = false, isShape = false;
    std::array<uint8_t, Mesh::MaxTextures> slots{};
  };

  bool Visible(const Canvas::Entry& entry) const;
  /// A changed mesh can take the old one's place without moving its neighbours.
  bool FitsIn(const Mesh& mesh, const Place& place) const;
  void Plan(const Canvas& canvas);
  void Add(const Canvas::Entry& entry, Place& place, bool mask);
  /// Takes a graphic's textures and clip into the run, if there is room for them.
  static bool Join(Run& run, const Canvas::Entry& entry, Place& place);
  void Write(const Canvas::Entry& entry, const Place& place);

  std::vector<Vertex> _vertices;
  std::vector<uint32_t> _indices;
  std::vector<Run> _runs;
  size_t _visibleRuns = 0;
  std::vector<Clip> _clips;
  std::vector<Graphic> _graphics;
  std::vector<Place> _places;
  Box _view;
  uint64_t _meshRevision = 0, _materialRevision = 0;
  int _written = 0;
  uint32_t _verticesRevision = 0, _indicesRevision = 0;
};
