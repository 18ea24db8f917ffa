/*
 * Merges what the components of an object want into one size wish, and lets two fitters size their
 * own object. A setter that changes a value marks the layout as due; the layout passes then call
 * Apply, which claims values of the rectangle before writing them. ContentFitter reads the wishes
 * of its own object, so a group there has to gather its input first.
 */
#include "engine/ui/Layout.h"

#include <climits>

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"

REGISTER_DESCRIBED_ENUM(ContentFitter::Fit);
REGISTER_DESCRIBED_ENUM(AspectFitter::Mode);
REGISTER_COMPONENT(LayoutElement);
REGISTER_COMPONENT(ContentFitter);
REGISTER_COMPONENT(AspectFitter);

namespace {
// An equal value returns early, so setting the same thing again and again causes no new layout.
template <class T>
void Change(Component& component, T& setting, T value) {
  if (setting == value) return;
  setting = value;
  component.GetRect().LayoutChanged();
}
}  // namespace

// Each of the three values is merged by itself: the highest priority with an opinion wins, and
// equal priorities take the larger. Preferred 80 at priority 0 and 50 at priority 1 give 50; both
// at priority 1 give 80. With no opinion at all the value stays 0.
SizeWish WishOf(const Object& object, Axis axis) {
  SizeWish result{0, 0, 0};
  int priorities[3] = {INT_MIN, INT_MIN, INT_MIN};
  for (const auto& component : object.Components()) {
    if (!component->IsActiveAndEnabled()) continue;
    const auto* item = component->As<LayoutItem>();
    if (!item) continue;
    const SizeWish wish = item->Wish(axis);
    const int priority = item->LayoutPriority();
    const auto take = [&](float& best, float one, int& bestPriority) {
      // A negative value leaves bestPriority alone too, so a component without an opinion can't
      // shut out one of lower priority.
      if (one < 0 || priority < bestPriority) return;
      best = priority > bestPriority ? one : std::max(best, one);
      bestPriority = priority;
    };
    take(result.minimum, wish.minimum, priorities[0]);
    take(result.preferred, wish.preferred, priorities[1]);
    take(result.flexible, wish.flexible, priorities[2]);
  }
  // The two may come from different components: minimum 60 with preferred 40 gives 60.
  // Line::Arrange clamps between them and relies on this order.
  result.preferred = std::max(result.preferred, result.minimum);
  return result;
}

void LayoutElement::SetIgnoreLayout(bool ignore) {
  Change(*this, _ignoreLayout, ignore);
}
void LayoutElement::SetMinWidth(float width) {
  Change(*this, _minWidth, width);
}
void LayoutElement::SetMinHeight(float height) {
  Change(*this, _minHeight, height);
}
void LayoutElement::SetPreferredWidth(float width) {
  Change(*this, _preferredWidth, width);
}
void LayoutElement::SetPreferredHeight(float height) {
  Change(*this, _preferredHeight, height);
}
void LayoutElement::SetFlexibleWidth(float share) {
  Change(*this, _flexibleWidth, share);
}
void LayoutElement::SetFlexibleHeight(float share) {
  Change(*this, _flexibleHeight, share);
}
void LayoutElement::SetPriority(int priority) {
  Change(*this, _priority, priority);
}

SizeWish LayoutElement::Wish(Axis axis) const {
  if (axis == Axis::Horizontal) return {_minWidth, _preferredWidth, _flexibleWidth};
  return {_minHeight, _preferredHeight, _flexibleHeight};
}

void ContentFitter::SetHorizontal(Fit fit) {
  Change(*this, _horizontal, fit);
}
void ContentFitter::SetVertical(Fit fit) {
  Change(*this, _vertical, fit);
}
void ContentFitter::Disabled() {
  GetRect().Release(*this);
}

void ContentFitter::Apply(Axis axis, Fit fit) {
  if (fit == Fit::None) return;
  const SizeWish wish = WishOf(GetObject(), axis);
  GetRect().Drive(*this, axis == Axis::Horizontal ? Driven::Width : Driven::Height);
  GetRect().SetSize(axis, fit == Fit::Minimum ? wish.minimum : wish.preferred);
}

void AspectFitter::SetMode(Mode mode) {
  GetRect().Release(*this);
  Change(*this, _mode, mode);
}
void AspectFitter::SetRatio(float ratio) {
  Change(*this, _ratio, ratio);
}
void AspectFitter::Disabled() {
  GetRect().Release(*this);
}

void AspectFitter::Apply() {
  Rect& rect = GetRect();
  const float ratio = Ratio();
  // The ratio is a divisor below, so 0 must not get past here.
  if (_mode == Mode::None || ratio <= 0) return;
  if (_mode == Mode::WidthControlsHeight) {
    rect.Drive(*this, Driven::Height);
    return rect.SetSize(Axis::Vertical, rect.Width() / ratio);
  }
  if (_mode == Mode::HeightControlsWidth) {
    rect.Drive(*this, Driven::Width);
    return rect.SetSize(Axis::Horizontal, rect.Height() * ratio);
  }
  Object* parent = GetObject().Parent();
  if (!parent) return;
  const Vec2 room = parent->GetRect().Size();
  rect.Drive(*this, Driven::All);
  rect.SetAnchors({0, 0}, {1, 1});
  rect.SetAnchoredPosition({});
  // In a parent of 400 by 100 with ratio 2, full height needs a width of 200, which is less than
  // 400. FitInParent then fills the height, 200 by 100; EnvelopeParent fills the width, 400 by
  // 200.
  const bool heightFills = (room.y * ratio < room.x) == (_mode == Mode::FitInParent);
  rect.SetSize(heightFills ? Vec2{room.y * ratio, room.y} : Vec2{room.x, room.x / ratio});
}
