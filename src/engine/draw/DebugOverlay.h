#pragma once

#include <memory>

/// Lays the developer's panels over the game: between `Begin` and `End`, and after the renderer's
/// `EndFrame`, any code may call Dear ImGui.
class DebugOverlay {
 public:
  /// On the open window's drawing context. It hears of all input by itself.
  static std::unique_ptr<DebugOverlay> Create();
  virtual ~DebugOverlay() = default;

  virtual void Begin() = 0;
  virtual void End() = 0;

  /// A panel is under the finger, or types: the game leaves that input alone.
  virtual bool WantsTouches() const = 0;
  virtual bool WantsKeys() const = 0;
};
