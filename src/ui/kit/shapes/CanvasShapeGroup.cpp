/*
 * Splits one tint between two components: the colour goes to the shapes, the alpha to the fade,
 * and Tint puts them together again. Both are fetched through GetOrAdd, so that even a getter may
 * add them to the object.
 */
#include "ui/kit/shapes/CanvasShapeGroup.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Shapes.h"

REGISTER_COMPONENT(CanvasShapeGroup);

GroupFade& CanvasShapeGroup::CanvasGroup() const {
  return GetObject().GetOrAdd<GroupFade>();
}
ShapeGroup& CanvasShapeGroup::Shapes() const {
  return GetObject().GetOrAdd<ShapeGroup>();
}

float CanvasShapeGroup::Alpha() const {
  return CanvasGroup().Alpha();
}
void CanvasShapeGroup::SetAlpha(float alpha) {
  SetTint(Tint().WithAlpha(alpha));
}

Color CanvasShapeGroup::Tint() const {
  return Shapes().GetColor().WithAlpha(Alpha());
}

// Shapes fade with the group around them: an alpha in their own tint would count twice.
void CanvasShapeGroup::SetTint(Color tint) {
  // With 0.5 in both places the shapes would appear at 0.25.
  Shapes().SetColor(tint.WithAlpha(1));
  CanvasGroup().SetAlpha(tint.a);
}

bool CanvasShapeGroup::Interactable() const {
  return CanvasGroup().Interactable();
}
void CanvasShapeGroup::SetInteractable(bool interactable) {
  CanvasGroup().SetInteractable(interactable);
}
bool CanvasShapeGroup::BlocksRaycasts() const {
  return CanvasGroup().BlocksTouches();
}
void CanvasShapeGroup::SetBlocksRaycasts(bool blocks) {
  CanvasGroup().SetBlocksTouches(blocks);
}

ValueTween CanvasShapeGroup::DOFade(float endAlpha, Seconds duration) {
  // Animates the fade alone, which is enough because SetTint leaves the shapes' own alpha at 1.
  return FadeTo(CanvasGroup(), endAlpha, duration);
}
