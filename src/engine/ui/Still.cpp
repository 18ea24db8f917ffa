/*
 * Makes a sibling with the branch's placement and has the painter record the branch into it. It
 * takes over the branch's index, which puts it just before the branch.
 */
#include "engine/ui/Still.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Painter.h"

REGISTER_COMPONENT(Still);

Still& Still::Of(Object& branch) {
  Object& object = Object::Create("Still", branch.Parent());
  object.SetSiblingIndex(branch.SiblingIndex());
  object.SetLayer(branch.Layer());
  const Rect& place = branch.GetRect();
  object.GetRect().SetPivot(place.Pivot());
  object.GetRect().SetAnchors(place.AnchorMin(), place.AnchorMax());
  object.GetRect().SetSizeDelta(place.SizeDelta());
  object.GetRect().SetAnchoredPosition(place.AnchoredPosition());

  Still& still = object.Add<Still>();
  // The still is just a picture and shouldn't take touches.
  still.SetBlocksTouches(false);
  Painter::Of(branch.GetWorld()).Copy(branch, still);
  return still;
}
