/*
 * Helpers that place, scroll and count for views. Placing and scrolling both measure corners first
 * and then move by the smallest amount that helps; the two tasks run over several frames and use
 * their view or text throughout, so these must outlive them.
 */
#include "ui/kit/UI.h"

#include "engine/Log.h"
#include "engine/motion/Tween.h"
#include "engine/scene/World.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/ScrollView.h"

namespace {
/// How far a stretch from `low` to `high` has to move to lie between 0 and 1.
float ShiftInside(float low, float high) {
  // From 0.9 to 1.2 gives -0.2, from -0.1 to 0.3 gives 0.1, and a stretch already inside gives 0.
  return std::min(1 - high, 0.f) + std::max(-low, 0.f);
}
}  // namespace

void UI::ConstrainRectTransformToViewport(Rect& positionedRectTransform, Vec3 desiredPosition,
                                          const UiRoot* inCanvas, float inReferenceZ) {
  // Moved before measuring, since the corners have to be those at the wanted place. Without a
  // camera it simply stays there.
  positionedRectTransform.SetWorldPosition(desiredPosition);
  const Camera* camera = inCanvas ? inCanvas->GetCamera() : nullptr;
  if (!camera) return;

  // Starts inside out, so that the first corner sets all four bounds.
  Vec2 low{INFINITY, INFINITY}, high = -low;
  for (Vec3 corner : positionedRectTransform.WorldCorners()) {
    const Vec2 point = camera->WorldToViewport(corner);
    low = {std::min(low.x, point.x), std::min(low.y, point.y)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y)};
  }
  const Vec2 shift{ShiftInside(low.x, high.x), ShiftInside(low.y, high.y)};
  if (shift == Vec2()) return;
  // The shift is in viewport units, so it is added there and converted back. The depth from that
  // conversion is dropped for `inReferenceZ`.
  const Vec2 place = camera->WorldToViewport(desiredPosition) + shift;
  const Vec3 position = camera->ViewportToWorld(place, inCanvas->PlaneDistance());
  positionedRectTransform.SetWorldPosition(Vec3(position.x, position.y, inReferenceZ));
}

UiRoot* UI::GetTopmostCanvas(const Component& component) {
  UiRoot* root = UiRoot::Of(component.GetObject());
  if (root) return &root->Outermost();
  LogError("Cannot find the top-most canvas for this MonoBehavior");
  return nullptr;
}

Task UI::ScrollToTargetTask(ScrollView& inScroll, Ref<Rect> inTarget,
                            std::function<void()> onScrollComplete) {
  // Entries just added or resized need their final places before the corners are read.
  inScroll.GetWorld().LayoutNow();
  if (inTarget && inScroll.Content()) {
    const auto view = inScroll.Viewport().WorldCorners(), target = inTarget->WorldCorners();
    const float viewLow = std::min(view[0].y, view[3].y), viewHigh = std::max(view[1].y, view[2].y);
    const float low = target[0].y, high = target[1].y;
    // With a view from 0 to 10, a target from -3 to -1 gives 3 and one from 9 to 12 gives -2. The
    // lower edge is tested first, so it decides when both stick out.
    const float delta = low < viewLow ? viewLow - low : high > viewHigh ? viewHigh - high : 0;
    if (!Math::Approximately(delta, 0, 1e-4f)) {
      Rect& content = *inScroll.Content();
      // Otherwise the list's own movement would compete with the tween.
      inScroll.StopMovement();
      co_await MoveWorldTo(content, content.WorldPosition() + Vec3(0, delta), 0.33);
    }
  }
  // Also reached when there was no target or nothing had to move, so callers can rely on it for
  // their next step.
  if (onScrollComplete) onScrollComplete();
}

Task UI::TimerTickDownTask(Text& inText, float inSeconds) {
  // A fixed end on the real clock keeps slow frames from adding up to a longer countdown.
  const Seconds end = inText.GetWorld().Time().realNow + inSeconds;
  int shown = int(std::ceil(inSeconds));
  inText.SetText(std::to_string(shown));
  for (Seconds left = inSeconds; left > 0;) {
    co_await NextFrame();
    left = std::max(end - inText.GetWorld().Time().realNow, 0.);
    // Of 10 seconds, "10" stays until less than 9.5 are left, and "0" appears with half a second
    // to go; the task still waits out that rest.
    const int now = int(std::nearbyint(left));  // halves to the even one
    if (now != shown) inText.SetText(std::to_string(shown = now));
  }
}

void ObjectUtilities::DestroyComponent(Component* inComponent, const Object* inContext) {
  if (inComponent) return inComponent->Destroy();
  LogWarning("Attempting to destroy null Component.{}{}", inContext ? " " : "",
             inContext ? inContext->Name() : "");
}
