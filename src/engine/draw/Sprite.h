#pragma once

#include <memory>
#include <string>

#include "engine/Math.h"

class Texture;

/// A picture as templates and views know it: one part of a texture, mostly of an atlas. Copies are
/// cheap and keep the texture alive, so what is on screen stays after its key was released.
struct Sprite {
  std::shared_ptr<const Texture> texture;
  /// The part of the texture, 0 to 1, y down as in the picture file.
  Box uv{0, 0, 1, 1};
  /// The size that the picture was drawn for, in units of the canvas (1080 wide).
  Vec2 size;
  /// What the atlas cut away as empty, in the same units: left, bottom, right, top. Below 0 where
  /// the picture sticks out of its rectangle, as a button's shadow does.
  Vec4 trimmed;
  /// The edges that a nine-slice keeps, counted from the rectangle's: left, bottom, right, top. All
  /// 0: it stretches whole.
  Vec4 border;
  /// The key it was loaded by, for logs and comparisons.
  std::string key;

  explicit operator bool() const { return texture != nullptr; }
  /// Where the texture's part lies when the picture fills this rectangle.
  Box Shown(Box filled) const {
    const Vec2 scale{size.x > 0 ? filled.width / size.x : 1,
                     size.y > 0 ? filled.height / size.y : 1};
    return {filled.x + trimmed.x * scale.x, filled.y + trimmed.y * scale.y,
            filled.width - (trimmed.x + trimmed.z) * scale.x,
            filled.height - (trimmed.y + trimmed.w) * scale.y};
  }
  bool operator==(const Sprite&) const = default;
};
