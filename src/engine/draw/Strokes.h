#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

#include "engine/draw/Batch.h"
#include "engine/draw/Cells.h"
#include "engine/draw/Shader.h"

/// Triangles of one run that are drawn in one way.
struct Stroke {
  uint32_t run = 0, firstIndex = 0, indexCount = 0;
  Brush brush = Brush::Any;
  /// For the brush `Picture`: its texture, as the run counts them.
  uint8_t texture = 0;
  bool masked = false;
  /// Which of the frame's windows it is seen through. Without any, it is drawn whole.
  uint32_t firstWindow = 0, windowCount = 0;
};

/// Works out what of a frame has to be drawn. Screens lie on each other, up to twenty layers deep,
/// and each pixel of each layer takes its time. So what lies behind something solid is left out,
/// and of a large graphic only the parts are drawn in which it is neither hidden nor clear.
class Strokes {
 public:
  struct Costs {
    /// This many pixels take as long as one more call to the driver.
    float pixelsPerCall = 0;
    /// With fewer of a texture's pixels than this to one of the screen, the driver reads its full
    /// size.
    float fullSizeBelow = 0;
  };
  /// What is drawn of one canvas, from back to front.
  struct Plan {
    std::vector<Stroke> strokes;
    /// For each clip of the batch, whether something is drawn in it.
    std::vector<bool> clips;
  };

  explicit Strokes(Costs costs) : _costs(costs) {}

  void BeginFrame(Vec2 size);
  /// Canvases come from the front to the back.
  void PlanBehind(const Batch& batch, const Affine& toPixels, Plan& plan);

  std::span<const Box> Windows(const Stroke& stroke) const {
    return std::span(_windows).subspan(stroke.firstWindow, stroke.windowCount);
  }
  /// Halved textures that this frame shows too large for that, some of them several times.
  const std::vector<const Texture*>& TooCoarse() const { return _tooCoarse; }

 private:
  /// A graphic on the screen.
  struct Placed;

  /// What is hidden from behind where this mask shows anything.
  Cells& HiddenIn(uint32_t mask, const Batch& batch);
  void CheckSizes(const Placed& graphic);
  /// Finds the windows of a large graphic, and adds what it hides. False if nothing of it shows.
  bool Trim(const Placed& graphic, Stroke& stroke);
  void TraceShape(const Placed& graphic);
  bool TraceQuad(const Placed& graphic, size_t at);

  Costs _costs;
  Vec2 _size;
  /// By all that lies in front.
  Cells _hidden;
  /// The same for what is seen through the masks of the batch in hand.
  std::map<uint32_t, Cells> _hiddenInMasks;
  /// By the graphic in hand.
  Cells _touched, _filled;
  std::vector<Cells::HalfPlane> _bounds;
  std::vector<Box> _windows;
  std::vector<const Texture*> _tooCoarse;
};
