#pragma once

#include "engine/scene/Component.h"

class GroupFade;
class ShapeGroup;
class ValueTween;

/// Makes the group's fade and its shapes' tint one thing: a speech bubble that is dyed, fades and
/// lets touches through as a whole. Both groups are added to the object when it lacks them.
class CanvasShapeGroup : public Component {
 public:
  float Alpha() const;
  void SetAlpha(float alpha);
  /// With the group's alpha in it.
  Color Tint() const;
  void SetTint(Color tint);
  bool Interactable() const;
  void SetInteractable(bool interactable);
  bool BlocksRaycasts() const;
  void SetBlocksRaycasts(bool blocks);

  ValueTween DOFade(float endAlpha, Seconds duration);

 private:
  GroupFade& CanvasGroup() const;
  ShapeGroup& Shapes() const;

  BOOST_DESCRIBE_CLASS(CanvasShapeGroup, (Component),
                       (SetAlpha, SetTint, SetInteractable, SetBlocksRaycasts), (), ())
};
