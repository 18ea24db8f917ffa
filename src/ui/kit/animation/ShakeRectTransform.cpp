/*
 * Throws the rectangle to a new random spot around its resting place each frame, while the
 * intensity falls steadily to zero.
 */
#include "ui/kit/animation/ShakeRectTransform.h"

#include "engine/Random.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"

REGISTER_COMPONENT(ShakeRectTransform);

void ShakeRectTransform::Shake(float intensity) {
  // 1.5 and another 0.5 stop at the upper limit instead of reaching 2.
  shake_intensity = std::clamp(shake_intensity + intensity, 0.f, 1.8000001f);
}

void ShakeRectTransform::Enabled() {
  // The resting place is read at each enabling, so later moves by others are undone.
  originPosition = GetRect().AnchoredPosition();
}

void ShakeRectTransform::Disabled() {
  // Without this, the next enabling would take a jolted place for the resting one.
  GetRect().SetAnchoredPosition(originPosition);
}

void ShakeRectTransform::EachFrame() {
  const FrameTime& time = GetWorld().Time();
  // While the game's time stands still, the branch below holds it at rest and the intensity is
  // kept.
  if (shake_intensity > 0 && time.scale > 0) {
    const Vec2 jolt = Random::Current().InUnitSphere().Flat() * (shake_intensity * _reach);
    GetRect().SetAnchoredPosition(originPosition + jolt);
    shake_intensity -= shake_decay * float(time.delta);
  } else if ((GetRect().AnchoredPosition() - originPosition).Length() >= 1e-5f) {
    GetRect().SetAnchoredPosition(originPosition);
  }
}
