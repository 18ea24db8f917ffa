#pragma once

#include <memory>

#include "engine/draw/Affine.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Texture.h"

class Batch;

/// What the last frame took.
struct DrawStats {
  int runs = 0;
  int graphics = 0;
  int vertices = 0;
  /// Corners that had to be worked out anew; 0 when nothing changed.
  int written = 0;
  /// What the graphics driver computed on this thread.
  Seconds driver = 0;
};

/// Puts canvases on the screen, in the order of the calls.
///
///     renderer.BeginFrame(window.DrawableSize(), background);
///     renderer.Draw(canvas, Affine::Fit(cameraView, {0, 0, width, height}));
///     renderer.EndFrame();
///     window.Present();
class Renderer {
 public:
  /// Draws with OpenGL ES 3 on the calling thread's context: open a `Window` first.
  static std::unique_ptr<Renderer> Create();
  /// Does all the work but the drawing itself, for tests that don't look. No window needed.
  static std::unique_ptr<Renderer> CreateNull();
  virtual ~Renderer() = default;

  /// The size in pixels.
  virtual void BeginFrame(Vec2 size, Color background) = 0;
  /// `toPixels` takes the canvas's units to pixels from the lower left.
  virtual void Draw(Canvas& canvas, const Affine& toPixels) = 0;
  /// Here everything is drawn. What other code lays over it, such as the developer's panels, comes
  /// after this.
  virtual void EndFrame() = 0;
  /// Makes one more shader ready, within a frame. Behind a loading screen, call it every frame
  /// until it gives false: some drivers take a fifth of a second for the first use of each.
  virtual bool WarmUp() = 0;

  /// A halved texture that is shown larger looks soft for a few frames. For a picture that is kept,
  /// the frame can wait for the full size instead.
  void SetPatient(bool patient) { _isPatient = patient; }

  /// The frame as it was drawn, between `EndFrame` and presenting it. Empty from the null renderer.
  virtual Pixels ReadPixels() = 0;
  virtual const DrawStats& Stats() const = 0;

 protected:
  /// Brings the canvas's batch up to date and adds it to the frame's count.
  static const std::shared_ptr<Batch>& Prepare(Canvas& canvas, const Affine& toPixels, Vec2 size,
                                               DrawStats& stats);

  bool _isPatient = false;
};
