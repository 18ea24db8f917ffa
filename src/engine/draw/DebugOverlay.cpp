/*
 * Ties Dear ImGui to the current SDL window and its drawing context. The constructor starts ImGui
 * and both of its backends, and an event watch feeds them input without help from the game's loop.
 */
#include "engine/draw/DebugOverlay.h"

#include <GLES3/gl3.h>
#include <SDL.h>
#include <backends/imgui_impl_opengl3.h>
#include <backends/imgui_impl_sdl.h>
#include <imgui.h>

namespace {
class ImGuiOverlay : public DebugOverlay {
 public:
  ImGuiOverlay() : _window(SDL_GL_GetCurrentWindow()) {
    ImGui::CreateContext();
    ImGui::StyleColorsDark();
    // The panels' places are no file of the player's.
    ImGui::GetIO().IniFilename = nullptr;
    ImGui_ImplSDL2_InitForOpenGL(_window, SDL_GL_GetCurrentContext());
    ImGui_ImplOpenGL3_Init("#version 300 es");
    SDL_AddEventWatch(Hear, this);
  }

  // Undoes the constructor backwards: the watch goes first, so that no event reaches a backend
  // that is already shut down.
  ~ImGuiOverlay() override {
    SDL_DelEventWatch(Hear, this);
    ImGui_ImplOpenGL3_Shutdown();
    ImGui_ImplSDL2_Shutdown();
    ImGui::DestroyContext();
  }

  void Begin() override {
    ImGui_ImplOpenGL3_NewFrame();
    ImGui_ImplSDL2_NewFrame();
    ImGui::NewFrame();
  }

  void End() override {
    ImGui::Render();
    ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
    // It asks for something that ES doesn't know; the error isn't ours to find later.
    while (glGetError() != GL_NO_ERROR) {
    }
  }

  bool WantsTouches() const override { return ImGui::GetIO().WantCaptureMouse; }
  bool WantsKeys() const override { return ImGui::GetIO().WantCaptureKeyboard; }

 private:
  // SDL ignores what a watch returns, so the 0 holds nothing back: the game still gets the event
  // and has to ask `WantsTouches` and `WantsKeys` itself.
  static int Hear(void*, SDL_Event* event) {
    ImGui_ImplSDL2_ProcessEvent(event);
    return 0;
  }

  SDL_Window* _window;
};
}  // namespace

std::unique_ptr<DebugOverlay> DebugOverlay::Create() {
  return std::make_unique<ImGuiOverlay>();
}
