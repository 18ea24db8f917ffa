/*
 * Moves a layer sideways by its own width, in or out. Both directions first stop the layer's
 * running tweens, so that the latest call decides where it goes and whether it ends up active.
 */
#include "ui/kit/animation/Slide.h"

#include "engine/motion/Tween.h"
#include "engine/scene/Object.h"

namespace {
constexpr Seconds kSlide = 0.33;

void PlaceAside(Rect& rect, float side) {
  rect.SetAnchoredPosition({side * rect.Width(), rect.AnchoredPosition().y});
}

ValueTween SlideAside(Rect& rect, float side) {
  const float place = side * rect.Width();
  return MoveTo(rect, {place, place}, kSlide).Along(Axis::Horizontal).Ease(Ease::OutCubic);
}
}  // namespace

void SlideIn(Object& layer, float side) {
  Rect& rect = layer.GetRect();
  StopTweens(rect);
  // A layer away from x 0 is caught midway and goes on from there. One at rest is first put aside:
  // with side 1 and a width of 400 it starts at 400.
  const bool turnsRound = side != 0 && rect.AnchoredPosition().x != 0;
  if (!turnsRound) PlaceAside(rect, side);
  layer.SetActive(true);
  if (side != 0) SlideAside(rect, 0);
}

void SlideOut(Object& layer, float side) {
  Rect& rect = layer.GetRect();
  StopTweens(rect);
  const auto end = [&layer, &rect] {
    layer.SetActive(false);
    PlaceAside(rect, 0);
  };
  // Nobody would see the move, so the layer takes its final state in this call.
  if (side == 0 || !layer.IsActiveInHierarchy()) return end();
  SlideAside(rect, -side).OnComplete(&rect, end);
}
