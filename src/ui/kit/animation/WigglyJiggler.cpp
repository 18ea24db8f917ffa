/*
 * Keeps two independent chains of tweens going, one for position and one for rotation: the end of
 * each tween picks a random goal and starts the next. `Start` notes the resting place before
 * either begins, and `Disabled` returns to it.
 */
#include "ui/kit/animation/WigglyJiggler.h"

#include "engine/Random.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(WigglyJiggler);

Task WigglyJiggler::Start() {
  co_await NextFrame();  // its layout has placed it by then
  registeredPos = GetRect().LocalPosition();
  _registered = true;
  Jiggle();
  Wiggle();
}

void WigglyJiggler::Disabled() {
  StopTweens(GetRect());
  // Before the first frame is over no place has been noted, and going back would move the object
  // to a meaningless one.
  if (!_registered) return;
  GetRect().SetLocalPosition(registeredPos);
  GetRect().SetRotation({});
}

void WigglyJiggler::Jiggle() {
  // A rate of 0 or less leaves this motion out and keeps the division below from failing.
  if (jigglesPerSecond <= 0) return;
  Random& random = Random::Current();
  const Vec3 jiggle =
      jiggleAmplitude * Vec3(random.Float(-1, 1), random.Float(-1, 1), random.Float(-1, 1));
  // Goals are measured from the resting place, not from the last goal, so the object can't drift
  // away. At 8 per second each leg takes 0.125 seconds.
  MoveLocalTo(*this, registeredPos + jiggle, 1 / jigglesPerSecond)
      .Ease(Ease::Linear)
      .OnComplete(this, &WigglyJiggler::Jiggle);
}

void WigglyJiggler::Wiggle() {
  if (wigglesPerSecond <= 0) return;
  RotateTo(*this, wiggleAmplitude.z * Random::Current().Float(-1, 1), 1 / wigglesPerSecond)
      .Ease(Ease::Linear)
      .OnComplete(this, &WigglyJiggler::Wiggle);
}
