/*
 * Counts frames while it is shown and prints the rate, with the renderer's figures for the frame,
 * in a small ImGui window. Toggle has to come before the first drawing, since it makes the overlay
 * that Show draws in.
 */
#include "app/FrameStatistics.h"

#include <imgui.h>

#include "engine/draw/DebugOverlay.h"
#include "engine/draw/Renderer.h"

FrameStatistics::FrameStatistics(Renderer& renderer) : _renderer(renderer) {}
FrameStatistics::~FrameStatistics() = default;

void FrameStatistics::Toggle() {
  _shown = !_shown;
  if (!_overlay) _overlay = DebugOverlay::Create();
}

void FrameStatistics::Show(const World& world) {
  if (!_shown) return;
  ++_frames;
  // The rate is renewed twice a second at most: 30 frames in 0.5 seconds read as 60.
  if (const Seconds passed = world.Time().realNow - _since; passed >= 0.5) {
    _framesPerSecond = float(_frames / passed);
    _since = world.Time().realNow;
    _frames = 0;
  }
  const DrawStats stats = _renderer.Stats();
  _overlay->Begin();
  ImGui::SetNextWindowPos({8, 8});
  ImGui::Begin("Frame", nullptr,
               ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize |
                   ImGuiWindowFlags_NoInputs | ImGuiWindowFlags_NoSavedSettings);
  ImGui::Text("%.0f frames a second", _framesPerSecond);
  ImGui::Text("%d graphics in %d runs", stats.graphics, stats.runs);
  ImGui::Text("%d corners, %d of them new", stats.vertices, stats.written);
  ImGui::End();
  _overlay->End();
}
