#pragma once

#include "engine/motion/Path.h"

/// The way that projectiles take: bent to one side or the other, as chance will have it. The bend
/// is a share of the distance, seen from the middle of the world.
Path FlightPath(Vec3 start, Vec3 end, float orthogonalFactor);
