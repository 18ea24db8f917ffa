#pragma once

#include <optional>
#include <vector>

#include "engine/device/Input.h"
#include "engine/scene/Event.h"
#include "engine/scene/World.h"

class Window;

/// The screen as a world knows it: its pixels, and what fingers, keys and the device did since the
/// last frame. The client attaches its window; a test has no window and sets what it needs.
class Screen final : public System {
 public:
  static Screen& Of(const World& world) { return world.GetSystem<Screen>(); }

  /// Sizes, events and the keyboard are this window's from now on; null lets go of it.
  void Attach(Window* window);

  Vec2 Size() const { return _size; }
  /// What notches and rounded corners leave free.
  Box SafeArea() const { return _safeArea; }
  /// One of them has changed.
  Event<> resized;
  void Resize(World& world, Vec2 size, std::optional<Box> safeArea = {});

  /// Adds what happens in the next frame.
  void Push(InputEvent event) { _next.push_back(std::move(event)); }
  /// What happens in this frame, in order.
  const std::vector<InputEvent>& Events() const { return _events; }
  /// What lies over the game has taken this frame's touches and keys.
  void KeepInputFromGame();

  /// The player types into a field that fills this part of the screen; phones show their keyboard.
  void StartTyping(Box field);
  void StopTyping();
  bool IsTyping() const { return _typing; }

  /// The player or the system closed the window.
  bool WasClosed() const { return _closed; }

  void Step(World& world) override;

 private:
  Window* _window = nullptr;
  Vec2 _size{1080, 2160};
  Box _safeArea{0, 0, 1080, 2160};
  std::vector<InputEvent> _next;
  std::vector<InputEvent> _events;
  bool _typing = false;
  bool _closed = false;
};
