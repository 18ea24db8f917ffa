/*
 * Holds the renderer that draws nothing and the step that readies a canvas for a frame.
 * `BeginFrame` has to come first: it sets the size that `Draw` hands on and empties the counts, to
 * which each canvas then adds its own.
 */
#include "engine/draw/Renderer.h"

#include "engine/draw/Batch.h"

namespace {
class NullRenderer : public Renderer {
 public:
  void BeginFrame(Vec2 size, Color) override {
    _size = size;
    _stats = {};
  }
  void Draw(Canvas& canvas, const Affine& toPixels) override {
    Prepare(canvas, toPixels, _size, _stats);
  }
  void EndFrame() override {}
  bool WarmUp() override { return false; }
  Pixels ReadPixels() override { return {}; }
  const DrawStats& Stats() const override { return _stats; }

 private:
  Vec2 _size;
  DrawStats _stats;
};
}  // namespace

const std::shared_ptr<Batch>& Renderer::Prepare(Canvas& canvas, const Affine& toPixels, Vec2 size,
                                                DrawStats& stats) {
  // The batch stays with the canvas, so later frames update it instead of building it anew.
  if (!canvas._batch) canvas._batch = std::make_shared<Batch>();
  Batch& batch = *canvas._batch;
  // A pixel more on every side: rounding mustn't touch the screen's edge.
  batch.Update(canvas, Around(toPixels.Inverse(), {-1, -1, size.x + 2, size.y + 2}));
  stats.runs += int(batch.VisibleRuns());
  stats.graphics += int(canvas.Count());
  stats.vertices += int(batch.Vertices().size());
  stats.written += batch.Written();
  return canvas._batch;
}

std::unique_ptr<Renderer> Renderer::CreateNull() {
  return std::make_unique<NullRenderer>();
}
