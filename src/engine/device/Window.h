#pragma once

#include <future>
#include <memory>
#include <string>
#include <vector>

#include "engine/Math.h"
#include "engine/device/Input.h"

/// The game's window, or the phone's whole screen, with a drawing context on it. Everything here
/// counts in pixels from the lower left.
class Window {
 public:
  struct Options {
    std::string title;
    /// In the desktop's own units; phones ignore it.
    int width = 540, height = 1080;
    /// On a display that isn't tall enough for it, the window gets shorter, until its height is
    /// this many times its width, and then also narrower. Without this it keeps its size.
    float lowestShape = 0;
    /// Not shown, for tests and pictures.
    bool offscreen = false;
    /// A phone's notch and home bar, tried out on a desktop: left, bottom, right, top in pixels.
    Vec4 insets;
  };

  /// Has another thread load the graphics driver, which takes longer than all the rest of opening a
  /// window. To be waited for before `Open`.
  static std::future<void> LoadDriver();
  /// None when there is no display or no usable graphics driver; the log says which.
  static std::unique_ptr<Window> Open(const Options& options);
  /// In a box of the system's own, when nothing else can be shown. Waits until it is closed.
  static void Tell(const std::string& text);
  virtual ~Window() = default;

  virtual Vec2 DrawableSize() const = 0;
  /// Pixels in one of the desktop's units.
  virtual float PixelDensity() const = 0;
  /// What notches and rounded corners leave free.
  virtual Box SafeArea() const = 0;

  /// Everything since the last call, in order.
  virtual std::vector<InputEvent> TakeEvents() = 0;
  /// Adds an event as if it had come from the device.
  virtual void Push(InputEvent event) = 0;

  /// Shows what was drawn and waits until the next frame is due.
  virtual void Present() = 0;
  /// Instead of that, while it is hidden: waits until something happens, but not for long. Phones
  /// hold the game here until it is back.
  virtual void Rest() = 0;
  /// At most this many frames a second; 0 doesn't wait.
  virtual void SetFrameRate(int framesPerSecond) = 0;
  virtual void SetVerticalSync(bool on) = 0;

  /// Typed text arrives only in between; phones show their keyboard. The field is kept in view.
  virtual void StartTextInput(Box field) = 0;
  virtual void StopTextInput() = 0;
};
