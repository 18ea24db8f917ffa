#pragma once

#include "engine/scene/Component.h"

/// How the world lands on the screen.
struct View {
  /// Where the eye is; it looks along z.
  Matrix place;
  /// Half the height of what is seen, in units of the world.
  float halfHeight = 1080;
  /// The part of the screen that it fills.
  Box pixels;

  Vec2 WorldToViewport(Vec3 world) const;
  Vec2 WorldToScreen(Vec3 world) const;
  Vec3 ViewportToWorld(Vec2 share, float distance = 0) const;
  Vec3 ScreenToWorld(Vec2 pixel, float distance = 0) const;
};

/// The view that shows this rectangle: that of its root's camera. Without any camera the eye is at
/// the origin.
View ViewOf(const Rect& seen);

/// An eye that sees a part of the world and shows it on the screen, without perspective. The UI
/// roots that name it lie in front of it and fill its view. Screen points are pixels from the lower
/// left, viewport points go from 0 to 1.
class Camera : public Component {
 public:
  /// The first one that is on, or null.
  static Camera* Main(World& world);

  /// Half the height of what it sees, in units of the world.
  void SetHalfHeight(float units);
  /// Cameras with a higher order draw over the others.
  int Order() const { return _order; }
  void SetOrder(int order);

  View GetView() const;
  /// The point that far in front of the camera.
  Vec3 ScreenToWorld(Vec2 pixel, float distance = 0) const;
  Vec3 ViewportToWorld(Vec2 share, float distance = 0) const;
  Vec2 WorldToScreen(Vec3 world) const;
  Vec2 WorldToViewport(Vec3 world) const;
  /// The part of the screen that it fills.
  Box PixelRect() const;

  void Enabled() override;
  void Disabled() override;

 private:
  float _halfHeight = 1080;
  int _order = 0;

  BOOST_DESCRIBE_CLASS(Camera, (Component), (SetHalfHeight, SetOrder), (), (_halfHeight, _order))
};

/// Where a finger at this pixel is in the rectangle's own space, around its pivot.
Vec2 ScreenToLocal(const Rect& rect, Vec2 pixel);
