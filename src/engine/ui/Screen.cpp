/*
 * Collects a frame's events and the window's size, and passes what the device reports on to the
 * world. Pushed events wait in _next until Step takes them over; the window's events are put
 * behind them.
 */
#include "engine/ui/Screen.h"

#include "engine/device/Window.h"
#include "engine/ui/UiRoot.h"

REGISTER_SYSTEM(Screen, Phase::Input, -100);

void Screen::Attach(Window* window) {
  _window = window;
}

void Screen::Resize(World& world, Vec2 size, std::optional<Box> safeArea) {
  const Box free = safeArea.value_or(Box{0, 0, size.x, size.y});
  // Step calls this in each frame with a window, so an unchanged size must not refit the roots or
  // raise the event.
  if (size == _size && free == _safeArea) return;
  _size = size;
  _safeArea = free;
  for (UiRoot* root : world.FindAll<UiRoot>(Search::All)) root->Fit();
  resized.Raise();
}

void Screen::KeepInputFromGame() {
  std::erase_if(_events,
                [](const auto& event) { return !std::holds_alternative<AppEvent>(event); });
}

void Screen::StartTyping(Box field) {
  _typing = true;
  if (_window) _window->StartTextInput(field);
}

void Screen::StopTyping() {
  // Stopping twice reaches the window once.
  if (!std::exchange(_typing, false)) return;
  if (_window) _window->StopTextInput();
}

void Screen::Step(World& world) {
  _events.clear();
  // The emptied list becomes the new _next: what is pushed from here on waits for the next Step.
  std::swap(_events, _next);
  if (_window) {
    for (InputEvent& event : _window->TakeEvents()) _events.push_back(std::move(event));
    Resize(world, _window->DrawableSize(), _window->SafeArea());
  }
  for (const InputEvent& event : _events) {
    const auto* app = std::get_if<AppEvent>(&event);
    if (!app) continue;
    switch (*app) {
      case AppEvent::Paused:
        world.Pause(true);
        break;
      case AppEvent::Resumed:
        world.Pause(false);
        break;
      case AppEvent::FocusGained:
        world.Focus(true);
        break;
      case AppEvent::FocusLost:
        world.Focus(false);
        break;
      case AppEvent::LowMemory:
        world.LowMemory();
        break;
      case AppEvent::Quit:
        if (!std::exchange(_closed, true)) world.Quit();
        break;
      // The size was already taken from the window above.
      case AppEvent::Resized:
        break;
    }
  }
}
