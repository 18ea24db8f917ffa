#pragma once

#include <deque>
#include <filesystem>

#include "engine/device/Input.h"

struct ImFont;
struct ImGuiContext;

/// Dear ImGui over the game, as large as a finger needs it. It hears only what it is told, so it
/// also works without a window. Between `Begin` and `End` any code may call it.
class DebugOverlay {
 public:
  /// Where one is missing, it has a coarse one of its own.
  struct Fonts {
    std::filesystem::path body, headline;
  };
  DebugOverlay(const Fonts& fonts, Vec2 screenSize);
  ~DebugOverlay();
  DebugOverlay(const DebugOverlay&) = delete;

  /// Whether its letters have the size that this screen asks for.
  bool Fits(Vec2 screenSize) const;
  void Hear(const InputEvent& event);
  void Begin(Vec2 screenSize, Seconds delta);
  void End();
  /// Draws what the last `End` left, on the current drawing context.
  void Paint();
  /// What somebody has written into a field: there, other characters stand for emojis.
  static std::string Written(std::string_view field);

  // Of the one that has begun.
  /// Pixels for one unit of a screen that is 1080 wide.
  static float Unit();
  static ImFont& HeadlineFont();

 private:
  ImGuiContext* _context;
  const float _unit;
  bool _hasPainted = false;
  struct Finger {
    Vec2 position;
    bool down;
  };
  /// One is told in each frame: however quick a tap is, it arrives, presses and lets go.
  std::deque<Finger> _fingers;
};
