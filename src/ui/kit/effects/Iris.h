#pragma once

#include "engine/ui/Mask.h"

class GroupFade;
class RectangleShape;

/// How a whole screen comes and goes: what fades elsewhere opens here in a circle, out of what the
/// player has tapped, and closes back into it. Each place of the window shows one screen or the
/// other, never both, so that all that can be read stays readable. It sits beside the `GroupFade`
/// of the screen, whose alpha says how far it is open.
class Iris : public Mask {
 public:
  /// Null while the screen is whole.
  Graphic* GetGraphic() const override;
  /// Fingers meet all of the screen as soon as it opens, and what it uncovers as it closes.
  bool Contains(Vec3 world) const override;

  void Created() override;
  void AfterFrame() override;
  /// Often in the frame in which it has closed. Next time it opens anew.
  void Disabled() override { _open = 0; }

 private:
  Ref<GroupFade> _group = MayBeMissing;
  Ref<RectangleShape> _hole = MayBeMissing;
  Ref<RectangleShape> _rim = MayBeMissing;
  Vec2 _middle;  // in pixels
  float _open = 0;
  bool _closes = false;

  BOOST_DESCRIBE_CLASS(Iris, (Mask), (), (), ())
};
