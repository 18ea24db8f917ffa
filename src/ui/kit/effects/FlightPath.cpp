/*
 * Lays a smooth curve through a middle point pushed aside: for ends 10 apart and a factor of 0.2,
 * by 2.
 */
#include "ui/kit/effects/FlightPath.h"

#include "engine/Random.h"

Path FlightPath(Vec3 start, Vec3 end, float orthogonalFactor) {
  const Vec3 middle = (start + end) / 2;
  const float length = middle.Length();
  // A middle at the origin gives no direction, so the path stays straight.
  Vec3 aside = length > 1e-5f ? Vec3(middle.y, -middle.x, middle.z) / length : Vec3();
  if (Random::Current().Float() > 0.5f) aside = -aside;
  return Path::Smooth({start, middle + aside * ((start - end).Length() * orthogonalFactor), end});
}
