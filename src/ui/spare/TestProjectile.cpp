/*
 * Sends its object along a FlightPath, by itself on creation if both marks are set, or whenever
 * Fire is called, which works without marks too.
 */
#include "ui/spare/TestProjectile.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "ui/kit/effects/FlightPath.h"

REGISTER_COMPONENT(TestProjectile);

void TestProjectile::Created() {
  if (_start && _end) Fire(_start->WorldPosition(), _end->WorldPosition(), d);
}

void TestProjectile::Fire(Vec3 start, Vec3 end, Seconds durationS) {
  if (_start) _start->SetWorldPosition(start);
  if (_end) _end->SetWorldPosition(end);
  GetRect().SetWorldPosition(start);
  MoveAlong(*this, FlightPath(start, end, _orthogonalFactor), durationS).Ease(_ease);
}
