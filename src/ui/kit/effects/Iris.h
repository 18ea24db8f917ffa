#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/ui/Mask.h"

class GroupFade;
class RectangleShape;

/// How a whole screen comes and goes: what fades elsewhere opens here in a circle, out of what the
/// player has tapped, and closes back into it. What opens by itself comes from the middle. Each
/// place of the window shows one screen or the other, never both, so that all that can be read
/// stays readable. It sits beside the `GroupFade` of the screen, whose alpha says how far it is
/// open. When another screen takes its place, it stands as it is until that has covered it.
class Iris : public Mask, public IOpensOverAll, public IFadesAway {
 public:
  /// Null while the screen is whole.
  Graphic* GetGraphic() const override;
  /// Fingers meet all of the screen as soon as it opens, and none of it any more as it closes: they
  /// may soon mean what comes to light.
  bool Contains(Vec3) const override { return true; }
  Box WorldBox() const override { return kEverywhere; }

  /// Out of this and back into it, wherever it is by then.
  void ComeFrom(const Component& cause) { _cause = cause.GetRect(); }
  /// For what moves on the way out before its alpha falls: it waits until nothing opens over it.
  Task Leave();

  bool IsWhole() const { return _open >= 1; }
  bool IsOpening() const override;
  bool IsClosing() const override { return _closes; }

  void Created() override;
  void AfterFrame() override;
  void Disabled() override;

 private:
  /// Where it opens, in pixels.
  Vec2 Origin() const;

  Ref<GroupFade> _group = MayBeMissing;
  Ref<RectangleShape> _hole = MayBeMissing;
  Ref<RectangleShape> _rim = MayBeMissing;
  Ref<Rect> _cause;
  Vec2 _middle;
  float _open = 0;
  bool _closes = false;
  bool _stands = false;  // though it closes

  BOOST_DESCRIBE_CLASS(Iris, (Mask), (), (), ())
};
