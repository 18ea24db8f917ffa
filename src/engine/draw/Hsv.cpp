#include "engine/draw/Hsv.h"

Hsv Hsv::From(Color c) {
  const float most = std::max({c.r, c.g, c.b});
  const float range = most - std::min({c.r, c.g, c.b});
  if (range <= 0) return {0, 0, most};
  float sixths = 0;
  if (most == c.r) {
    sixths = (c.g - c.b) / range;
  } else if (most == c.g) {
    sixths = 2 + (c.b - c.r) / range;
  } else {
    sixths = 4 + (c.r - c.g) / range;
  }
  return {sixths < 0 ? sixths / 6 + 1 : sixths / 6, range / most, most};
}

Color Hsv::ToColor() const {
  // Each channel is full for a third of the circle, and rises and falls over a sixth beside it.
  const auto channel = [this](float middle) {
    const float away = std::abs(std::remainder(hue - middle, 1.f)) * 6;
    const float share = std::clamp(2 - away, 0.f, 1.f);
    return value * (1 - saturation * (1 - share));
  };
  return {channel(0), channel(1 / 3.f), channel(2 / 3.f)};
}
