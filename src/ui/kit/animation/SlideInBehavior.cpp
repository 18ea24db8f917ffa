/*
 * Hangs a panel on one edge of its parent so that offset 0 is just outside, and showing it is a
 * move by its own length plus the padding. `TakePlace` sets up pivot and anchors once; `Show` and
 * `Hide` act only when the state changes and share `SlideTo`.
 */
#include "ui/kit/animation/SlideInBehavior.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(EnterDirection, FromTop, FromBottom, FromLeft, FromRight);
REGISTER_COMPONENT(SlideInBehavior);

Axis SlideInBehavior::SlideAxis() const {
  const bool vertical =
      enterDirection == EnterDirection::FromTop || enterDirection == EnterDirection::FromBottom;
  return vertical ? Axis::Vertical : Axis::Horizontal;
}

float SlideInBehavior::Sign() const {
  const bool fromFarEdge =
      enterDirection == EnterDirection::FromTop || enterDirection == EnterDirection::FromRight;
  return fromFarEdge ? -1 : 1;
}

void SlideInBehavior::TakePlace() {
  // Once only: if `Show` comes before `Created`, the latter must not put the panel back outside.
  if (std::exchange(_placed, true)) return;
  Rect& rect = GetRect();
  // It hangs on the edge, and lies beyond it.
  const float edge = Sign() < 0 ? 1 : 0;
  const auto with = [&](Vec2 v, float value) {
    return SlideAxis() == Axis::Vertical ? Vec2{v.x, value} : Vec2{value, v.y};
  };
  // From the top, the anchors are at 1 and the pivot at 0: the panel's lower side lies on the
  // parent's upper edge.
  rect.SetPivot(with(rect.Pivot(), 1 - edge));
  rect.SetAnchors(with(rect.AnchorMin(), edge), with(rect.AnchorMax(), edge));
  rect.SetAnchoredPosition(with(rect.AnchoredPosition(), 0));
}

void SlideInBehavior::Show() {
  if (std::exchange(_isShowing, true)) return;
  TakePlace();
  const Vec2 size = GetRect().Size();
  const float length = SlideAxis() == Axis::Vertical ? size.y : size.x;
  // A panel 200 high that comes from the top with a padding of 10 goes to -210.
  SlideTo(Sign() * (length + destinationPadding), _showTime);
}

void SlideInBehavior::Hide() {
  if (std::exchange(_isShowing, false)) SlideTo(0, _hideTime);
}

void SlideInBehavior::SlideTo(float place, Seconds time) {
  // A move under way is dropped, so the panel turns back from where it is.
  StopTweens(GetRect());
  MoveTo(*this, {place, place}, time).Along(SlideAxis());
}
