#pragma once

#include "engine/Math.h"

/// A colour as people mix it: hue, saturation and value, each from 0 to 1. The hue goes round.
struct Hsv {
  float hue = 0, saturation = 0, value = 0;

  static Hsv From(Color color);
  /// Without transparency.
  Color ToColor() const;
};
