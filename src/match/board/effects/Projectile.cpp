/*
 * Sends an object once along a bent path and clears it away afterwards. Fire puts it at the start
 * and begins the flight, whose end calls DieOut; that hides the images at once and destroys the
 * object when the longest wait for sparks or trails is over.
 */
#include "match/board/effects/Projectile.h"

#include "engine/Random.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Trail.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "ui/kit/effects/FlightPath.h"

REGISTER_DESCRIBED_ENUM(Projectile::eTrailHitStyle);
REGISTER_COMPONENT(Projectile);

void Projectile::Fire(Vec3 start, Vec3 end, Seconds duration) {
  GetRect().SetWorldPosition(start);
  if (auto* sparks = Get<Particles>()) {
    sparks->StopAndClear();
    sparks->Play();
  }
  // Comes after the jump to the start, which would otherwise be drawn as a streak.
  for (Trail* trail : GetObject().FindAll<Trail>()) trail->Clear();

  const ValueTween flight = MoveAlong(*this, FlightPath(start, end, _orthogonalFactor), duration)
                                .Ease(_ease)
                                .OnEnd(this, &Projectile::DieOut);
  if (_orientToPath) {
    flight.LookAhead(0.1f, {-1, 0, 0});
  } else {
    GetRect().SetRotation({0, 0, Random::Current().Float(_rotationMinMax.x, _rotationMinMax.y)});
  }
}

void Projectile::DieOut() {
  for (Image* picture : GetObject().FindAll<Image>()) picture->SetEnabled(false);
  Seconds wait = 0;
  if (auto* sparks = Get<Particles>()) {
    sparks->StopEmitting();
    wait = sparks->duration;
  }
  for (Trail* trail : GetObject().FindAll<Trail>()) {
    trail->emitting = false;
    // Sparks of 0.5 s and a trail of 0.8 s make a wait of 0.8 s.
    wait = std::max(wait, trail->time);
    if (_trailPostHitStyle != eTrailHitStyle::ThinOut) continue;
    Animate(trail, &Trail::startWidth, 0, trail->time).Ease(Ease::Linear);
    Animate(trail, &Trail::endWidth, 0, trail->time).Ease(Ease::Linear);
    // It gets thin all along, not short.
    trail->time = 50;
  }
  if (wait <= 0) return GetObject().Destroy();
  Sequence(this).CallAt(wait, [this] { GetObject().Destroy(); });
}
