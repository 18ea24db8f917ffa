#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/draw/Canvas.h"
#include "engine/scene/World.h"
#include "engine/ui/DrawOrder.h"

class Camera;
class Renderer;
class Still;

/// Draws what the cameras of a world see, in the drawing order. When nothing moved and nothing
/// looks different, the last frame's canvases serve again as they are.
class Painter final : public System {
 public:
  static Painter& Of(const World& world) { return world.GetSystem<Painter>(); }

  /// Without a renderer, nothing is drawn.
  void Attach(Renderer* renderer);
  /// Paused, it lets frames pass without a picture.
  void SetPaused(bool paused) { _paused = paused; }

  /// The still keeps what the branch shows now.
  void Copy(Object& branch, Still& still);

  /// A graphic, or a material that graphics show, looks different.
  static void LookChanged(const World& world);

  void Step(World& world) override;

 private:
  /// What one camera sees.
  struct View {
    Camera* camera = nullptr;
    std::shared_ptr<Canvas> canvas = std::make_shared<Canvas>();
  };
  /// All that a recording depends on.
  struct Seen {
    uint32_t order = 0, fades = 0, geometry = 0, looks = 0;
    bool operator==(const Seen&) const = default;
  };

  void Record(World& world, const DrawOrder& order);
  void Add(Canvas& canvas, const DrawOrder& order, const DrawOrder::Item& item,
           const std::shared_ptr<const Mesh>& mesh);
  /// Where groups that give way under a finger are drawn.
  void Displace(const DrawOrder& order);
  void EnterClip(Canvas& canvas, const DrawOrder& order, int clip);

  Renderer* _renderer = nullptr;
  Color _background = Color::Hex(0x0F3148);
  std::vector<View> _views;
  size_t _viewCount = 0;
  std::vector<int> _openClips;
  const Object* _copied = nullptr;  // the branch, while a still is taken
  std::vector<Affine> _displaced;   // for each of the order's fades
  Seen _seen;
  uint32_t _looks = 1;
  bool _coldShaders = true;
  bool _paused = false;
};
