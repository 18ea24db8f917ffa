/*
 * Places the object between two world points each frame once both are set, writing only when it is
 * at least 1e-5 away.
 */
#include "ui/kit/animation/AnimatePositionToFromNormalized.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(AnimatePositionToFromNormalized);

void AnimatePositionToFromNormalized::EachFrame() {
  if (!startPosition || !endPosition) return;
  const Vec3 target = Lerp(*startPosition, *endPosition, normalizedPosition);
  if ((GetRect().WorldPosition() - target).Length() >= 1e-5f) GetRect().SetWorldPosition(target);
}
