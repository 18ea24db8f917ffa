#include "ui/spare/TestProjectile.h"

#include "engine/Random.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "ui/kit/effects/FlightPath.h"

REGISTER_COMPONENT(TestProjectile);

Path FlightPath(Vec3 start, Vec3 end, float orthogonalFactor) {
  const Vec3 middle = (start + end) / 2;
  const float length = middle.Length();
  Vec3 aside = length > 1e-5f ? Vec3(middle.y, -middle.x, middle.z) / length : Vec3();
  if (Random::Current().Float() > 0.5f) aside = -aside;
  return Path::Smooth({start, middle + aside * ((start - end).Length() * orthogonalFactor), end});
}

void TestProjectile::Created() {
  if (_start && _end) Fire(_start->WorldPosition(), _end->WorldPosition(), d);
}

void TestProjectile::Fire(Vec3 start, Vec3 end, Seconds durationS) {
  if (_start) _start->SetWorldPosition(start);
  if (_end) _end->SetWorldPosition(end);
  GetRect().SetWorldPosition(start);
  MoveAlong(*this, FlightPath(start, end, _orthogonalFactor), durationS).Ease(_ease);
}
