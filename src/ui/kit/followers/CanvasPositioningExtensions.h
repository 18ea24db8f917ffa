#pragma once

#include "engine/Math.h"

class UiRoot;

/// Where a point of the screen lies on a UI root, in the world: for what is dragged about there.
namespace CanvasPositioningExtensions {
/// A pixel, from the lower left.
Vec3 ScreenToCanvasPosition(const UiRoot& canvas, Vec3 screenPosition);
/// From 0 to 1. Of several games on one screen each has a root of its own, far from the others.
Vec3 ViewportToCanvasPosition(const UiRoot& canvas, Vec3 viewportPosition, int screenIndex = 0);
}  // namespace CanvasPositioningExtensions
