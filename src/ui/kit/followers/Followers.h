#pragma once

#include "engine/scene/Object.h"

/// Stays where another rectangle is, wherever that is in the tree: highlights, tips, shadows. It
/// comes after everything that moves in a frame.
class RectTransformMatchWorldPos : public Component {
 public:
  /// Goes there at once. Null ends it: the component is switched off.
  void MatchTargetPosition(Ref<Rect> newTarget);

  void Created() override { SetEnabled(bool(_target)); }
  void Enabled() override { Follow(); }
  void AfterFrame() override { Follow(); }

 protected:
  virtual void Follow();

  Ref<Rect> _target = MayBeMissing;

 private:
  /// Its scale in its own parent; x and y decide whether it is taken over.
  bool _matchScale = false;
  Vec2 _positionOffset;

  BOOST_DESCRIBE_CLASS(RectTransformMatchWorldPos, (Component), (), (_target),
                       (_matchScale, _positionOffset))
};

/// Covers another rectangle as if it were its child.
class RectTransformParenting : public RectTransformMatchWorldPos {
  void Follow() override;

  BOOST_DESCRIBE_CLASS(RectTransformParenting, (RectTransformMatchWorldPos), (), (), ())
};
