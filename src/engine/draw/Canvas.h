#pragma once

#include <memory>
#include <vector>

#include "engine/Math.h"
#include "engine/draw/Affine.h"
#include "engine/draw/Mesh.h"

class Batch;
class Material;

/// What one camera sees, from back to front: later graphics cover earlier ones. The UI records it
/// anew when something moved, or leaves it as it is; either way only what differs from the last
/// frame costs work.
///
///     canvas.Begin();
///     canvas.PushClip(scrollView);
///     canvas.Add(mesh, placement, tint, material);
///     canvas.PopClip();
///     canvas.End();
///
/// A mesh that changes without being moved needs no new recording.
class Canvas {
 public:
  Canvas() = default;
  Canvas(Canvas&&) = default;
  Canvas& operator=(Canvas&&) = default;

  void Begin();
  void End();

  /// `tint` is what the groups around the graphic make of it: their colour and alpha. No material
  /// means the plain picture.
  void Add(const std::shared_ptr<const Mesh>& mesh, const Affine& placement, Color tint = {},
           const std::shared_ptr<const Material>& material = nullptr);
  /// All that another canvas shows, with its clips.
  void Add(const Canvas& picture, const Affine& placement, Color tint = {});

  /// Shows only what is inside, in the canvas's units, and inside the clips and masks around it.
  void PushClip(Box area);
  /// Shows only what the shape covers: its alpha, smooth edges included.
  void PushMask(const std::shared_ptr<const Mesh>& shape, const Affine& placement);
  /// Ends the last clip or mask.
  void PopClip();

  size_t Count() const { return _count; }

 private:
  friend class Batch;
  friend class Renderer;
  struct Entry {
    std::shared_ptr<const Mesh> mesh;
    std::shared_ptr<const Material> material;
    Affine placement;
    Color tint;
    uint32_t clip = 0;
    bool changed = true;
  };
  struct Clip {
    Box area;
    /// The nearest clip with a shape, this one included; 0 is none.
    uint32_t mask = 0;
    /// The mask around that one.
    uint32_t outerMask = 0;
    std::shared_ptr<const Mesh> shape;
    Affine placement;
    bool operator==(const Clip&) const = default;
  };

  void OpenClip(Clip clip);

  std::vector<Entry> _entries;
  size_t _count = 0;
  // The first one is the whole canvas.
  std::vector<Clip> _clips;
  size_t _clipCount = 0;
  std::vector<uint32_t> _open;
  // What happened since it was last drawn.
  bool _moved = true;
  bool _reordered = true;

  // What the renderer keeps from frame to frame.
  std::shared_ptr<Batch> _batch;
};
