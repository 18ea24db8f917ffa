#pragma once

class PointerEvent;

/// What moves by itself and is held by a finger, like a list that rolls on. Unlike a press, which
/// is the nearest handler's alone, this is told to all around the touched place, before anybody
/// else.
class HoldHandler {
 public:
  virtual ~HoldHandler() = default;
  /// Whoever takes the finger's `pressed` and `clickTarget` away leaves it nothing but the hold.
  virtual void OnHold(PointerEvent& event) = 0;
};
