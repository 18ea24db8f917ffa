#pragma once

#include <memory>

#include "engine/scene/World.h"

class DebugOverlay;
class Renderer;

/// What a frame takes, in a corner of the screen. F3 shows and hides it.
class FrameStatistics {
 public:
  explicit FrameStatistics(Renderer& renderer);
  ~FrameStatistics();

  void Toggle();
  /// Over the frame that was just drawn.
  void Show(const World& world);

 private:
  Renderer& _renderer;
  std::unique_ptr<DebugOverlay> _overlay;  // made when it is first wanted
  bool _shown = false;
  Seconds _since = 0;
  int _frames = 0;
  float _framesPerSecond = 0;
};
