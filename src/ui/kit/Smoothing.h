#pragma once

#include "engine/motion/Ease.h"

/// How a bar follows its value: it speeds up and slows down, and never swings past it.
struct SmoothingParameters {
  float SmoothTime = 0.5f;
  float MaxSpeed = 100;
  float CurrentVelocity = 0;

  /// What is shown a frame of `delta` later.
  float Step(float shown, float target, Seconds delta) {
    return SmoothDamp(shown, target, CurrentVelocity, SmoothTime, delta, MaxSpeed);
  }
};
