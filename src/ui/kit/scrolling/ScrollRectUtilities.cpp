#include "ui/kit/scrolling/ScrollRectUtilities.h"

#include "engine/scene/World.h"
#include "engine/ui/controls/ScrollView.h"

namespace {
/// Where the content has to go so that the target stands at the view's upper left corner or in its
/// middle.
Vec2 PlaceFor(const ScrollView& view, const Rect& target, bool center) {
  const Box box = view.GetRect().LocalBox();
  const Vec2 wanted = center ? box.Center() : Vec2{box.x, box.Top()};
  const Vec2 now = view.GetRect().ToLocal(target.WorldPosition()).Flat();
  return view.Content()->AnchoredPosition() + wanted - now;
}

Vec2 PlaceOnAxis(const ScrollView& view, const Rect& target, Axis axis, bool center, float offset) {
  Vec2 place = view.Content()->AnchoredPosition();
  const Vec2 wanted = PlaceFor(view, target, center);
  (axis == Axis::Horizontal ? place.x : place.y) =
      (axis == Axis::Horizontal ? wanted.x : wanted.y) + offset;
  return place;
}

void Put(ScrollView& view, Vec2 place) {
  view.StopMovement();
  view.Content()->SetAnchoredPosition(place);
}
}  // namespace

void ScrollRectUtilities::SnapTo(ScrollView& scrollRect, const Rect& target, bool center) {
  if (!scrollRect.Content()) return;
  const Vec2 now = scrollRect.Content()->AnchoredPosition();
  const Vec2 wanted = PlaceFor(scrollRect, target, center);
  Put(scrollRect, {scrollRect.ScrollsHorizontally() ? wanted.x : now.x,
                   scrollRect.ScrollsVertically() ? wanted.y : now.y});
}

void ScrollRectUtilities::SnapToOnAxis(ScrollView& scrollRect, const Rect& target, Axis axis,
                                       bool center, float offset) {
  if (!scrollRect.Content()) return;
  Put(scrollRect, PlaceOnAxis(scrollRect, target, axis, center, offset));
}

void ScrollRectUtilities::ScrollToOnAxis(ScrollView& scrollRect, const Rect& target, Axis axis,
                                         bool center, float offset,
                                         std::function<void()> onScrollComplete) {
  if (!scrollRect.Content()) return;
  Vec2 place = PlaceOnAxis(scrollRect, target, axis, center, offset);
  // Beyond its end the list would pull back all the time, and take no taps.
  place += scrollRect.Overhang(place - scrollRect.Content()->AnchoredPosition());
  scrollRect.Run(LerpTo(scrollRect, place, std::move(onScrollComplete)));
}

Task ScrollRectUtilities::LerpTo(ScrollView& scrollRect, Vec2 target,
                                 std::function<void()> onScrollComplete) {
  constexpr float rate = 7;  // the part of the way in a second, at the beginning
  constexpr float tolerance = 1;
  constexpr Seconds kTimeout = 2;
  const Ref<ScrollView> view = scrollRect;
  const Ref<Rect> content = scrollRect.Content();
  // Whoever takes hold of the list goes where he likes.
  const auto isFree = [&, holds = scrollRect.HoldCount()] {
    return view && content && view->HoldCount() == holds;
  };
  const World& world = scrollRect.GetWorld();
  // Like all scrolling it goes on while the game stands still.
  const Seconds start = world.Time().realNow;
  scrollRect.StopMovement();
  while (isFree() && world.Time().realNow - start < kTimeout) {
    const Vec2 place = content->AnchoredPosition();
    if ((target - place).Length() < tolerance) break;
    const float share = std::clamp(rate * float(world.Time().unscaledDelta), 0.f, 1.f);
    content->SetAnchoredPosition(Lerp(place, target, share));
    co_await NextFrame();
  }
  if (isFree()) content->SetAnchoredPosition(target);
  if (onScrollComplete) onScrollComplete();
}
