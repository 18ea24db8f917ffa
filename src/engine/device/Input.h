#pragma once

#include <cstdint>
#include <string>
#include <variant>

#include "engine/Math.h"

/// What the player and the device did since the last frame, in order. The window hands these out;
/// tests write them by hand.

/// A finger on the screen. The mouse is one too: its left button is finger 0.
struct Touch {
  enum class Phase : uint8_t {
    Began,
    Moved,
    Ended,
    /// The system took the finger away: nothing was tapped.
    Cancelled,
    /// The mouse moves without a pressed button.
    Hovering,
  };

  static constexpr int64_t Mouse = 0;

  int64_t finger = Mouse;
  Phase phase = Phase::Began;
  /// In pixels from the lower left of the screen.
  Vec2 position;
  /// How long ago it was when its frame began: a long frame hears of it late.
  Seconds age = 0;
};

/// The mouse wheel: positive is up or to the right, 1 is a notch.
struct Wheel {
  Vec2 position;
  Vec2 steps;
};

/// A key that the game itself knows; letters and signs arrive as `TypedText`.
struct KeyPress {
  enum class Key : uint8_t {
    Other,
    Enter,
    Escape,  // also the phone's back button
    Backspace,
    Delete,
    Tab,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    Letter,
    Function,
  };

  Key key = Key::Other;
  /// The letter or digit, in upper case, for shortcuts; the number of a function key.
  char character = 0;
  bool shift = false;
  bool command = false;  // control, or command on a Mac
  bool repeated = false;
};

struct TypedText {
  std::string text;
};

enum class AppEvent : uint8_t { Paused, Resumed, FocusGained, FocusLost, LowMemory, Quit, Resized };

using InputEvent = std::variant<Touch, Wheel, KeyPress, TypedText, AppEvent>;
