#pragma once

#include "engine/scene/Object.h"

/// A small result that the toast screen presents: a counter that counts up, a new card, a hint. It
/// is a component; its tasks run on itself.
class IToastable {
 public:
  virtual ~IToastable() = default;
  /// It comes in from the left and leaves to the right. Otherwise it stays until the screen closes.
  virtual bool SlidesIn() const = 0;
  /// Puts it into the state that it starts from.
  virtual Task PrepareRoutine() = 0;
  /// Shows what has happened; the next one's turn is when this ends.
  virtual Task PresentRoutine() = 0;
  /// What is switched on and off, and moved.
  virtual Object* ViewObject() = 0;
};
