/*
 * Moves a rectangle to its target's world position and writes only what differs noticeably.
 * `RectTransformParenting` takes over the size first and leaves the rest to the base.
 */
#include "ui/kit/followers/Followers.h"

#include <limits>

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(RectTransformMatchWorldPos);
REGISTER_COMPONENT(RectTransformParenting);

namespace {
/// Rounding on the way through two parents isn't a movement.
bool AreClose(float a, float b) {
  // The tolerance grows with the values, about 0.001 at 1000; the tiny floor lets two zeros count
  // as close.
  const float largest = std::max(std::abs(a), std::abs(b));
  const float least = 8 * std::numeric_limits<float>::denorm_min();
  return std::abs(a - b) < std::max(0.000001f * largest, least);
}
// Depth is left out, as `Follow` keeps the follower's own z.
bool AreClose(Vec3 a, Vec3 b) {
  return AreClose(a.x, b.x) && AreClose(a.y, b.y);
}
}  // namespace

void RectTransformMatchWorldPos::MatchTargetPosition(Ref<Rect> newTarget) {
  _target = newTarget;
  SetEnabled(bool(_target));
  if (IsActiveAndEnabled()) Follow();
}

void RectTransformMatchWorldPos::Follow() {
  if (!_target) return;
  Rect& rect = GetRect();
  const Vec3 place = rect.WorldPosition();
  const Vec3 wanted = _target->WorldPosition() + Vec3(_positionOffset);
  if (!AreClose(place, wanted)) rect.SetWorldPosition({wanted.x, wanted.y, place.z});
  if (_matchScale && !AreClose(rect.Scale(), _target->Scale())) rect.SetScale(_target->Scale());
}

void RectTransformParenting::Follow() {
  if (!_target) return;
  // A size delta is the whole size only where the anchors meet in one point; stretched anchors
  // would add the parent's share.
  GetRect().SetSizeDelta(_target->Size());
  RectTransformMatchWorldPos::Follow();
}
