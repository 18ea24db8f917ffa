#pragma once

#include "engine/scene/Rect.h"

/// How large something wants to be along one axis. Below 0: it has no opinion.
struct SizeWish {
  float minimum = -1;
  float preferred = -1;
  /// Its share of the room that is left, beside the others' shares.
  float flexible = -1;
  constexpr bool operator==(const SizeWish&) const = default;
};

/// A component with an opinion on its object's size: texts, pictures, groups. Layouts around it
/// ask; widths are settled before heights are asked, so that a text can answer the height for its
/// width. When the answer has changed, say `GetRect().LayoutChanged()`.
class LayoutItem {
 public:
  virtual ~LayoutItem() = default;
  virtual SizeWish Wish(Axis axis) const = 0;
  /// The highest one with an opinion counts; of equals, the largest size.
  virtual int LayoutPriority() const { return 0; }
};

/// What all enabled components of the object make together; never below 0, the preferred size never
/// below the minimum.
SizeWish WishOf(const Object& object, Axis axis);
