/*
 * Turns points of the world into viewport shares and screen pixels and back, and keeps the list of
 * cameras that are switched on. The arithmetic is in `View`, a snapshot that `GetView` puts
 * together from the camera's rectangle, half height and screen size on each call. `ViewOf` and
 * `Camera::Main` choose the camera. Switching one on or changing its half height refits the UI
 * roots of its world, as they fill its view.
 */
#include "engine/ui/Camera.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Screen.h"
#include "engine/ui/UiRoot.h"

REGISTER_COMPONENT(Camera);

namespace {
std::vector<Camera*> cameras;
}

// The eye is at the middle: a seen x of 0 gives 0.5, one of `halfWidth` gives 1. The width follows
// the shape of `pixels`, so 1000 x 2000 pixels with a half height of 1080 have a half width of
// 540. `pixels` must not be empty, as its sizes are divisors.
Vec2 View::WorldToViewport(Vec3 world) const {
  const Vec3 seen = place.Inverse().Point(world);
  const float halfWidth = halfHeight * pixels.width / pixels.height;
  return Vec2{0.5f, 0.5f} + Vec2{seen.x / halfWidth, seen.y / halfHeight} / 2;
}

Vec2 View::WorldToScreen(Vec3 world) const {
  return pixels.Position() + WorldToViewport(world) * pixels.Size();
}

Vec3 View::ViewportToWorld(Vec2 share, float distance) const {
  const float halfWidth = halfHeight * pixels.width / pixels.height;
  return place.Point({(share.x * 2 - 1) * halfWidth, (share.y * 2 - 1) * halfHeight, distance});
}

Vec3 View::ScreenToWorld(Vec2 pixel, float distance) const {
  const Vec2 from = pixel - pixels.Position();
  return ViewportToWorld({from.x / pixels.width, from.y / pixels.height}, distance);
}

View ViewOf(const Rect& seen) {
  const UiRoot* root = UiRoot::Of(seen.GetObject());
  const Camera* camera = root ? root->GetCamera() : Camera::Main(seen.GetWorld());
  if (camera) return camera->GetView();
  const Vec2 size = Screen::Of(seen.GetWorld()).Size();
  // The half height stays at its default of 1080, so 2160 units are seen from top to bottom
  // whatever the screen's size.
  return {.pixels = {0, 0, size.x, size.y}};
}

Vec2 ScreenToLocal(const Rect& rect, Vec2 pixel) {
  // Along the line of sight onto the rectangle's plane: straight ahead, as nothing is in
  // perspective.
  const View view = ViewOf(rect);
  const Vec3 world = view.ScreenToWorld(pixel);
  return rect.ToLocal({world.x, world.y, rect.WorldPosition().z}).Flat();
}

Camera* Camera::Main(World& world) {
  // The list is in the order of switching on, and `_order` plays no part: a camera switched off
  // and on again goes to the end.
  for (Camera* camera : cameras) {
    if (&camera->GetWorld() == &world) return camera;
  }
  return nullptr;
}

void Camera::Enabled() {
  cameras.push_back(this);
  // The camera is in the list by now, so a root that asks for the main camera while fitting can
  // find it.
  for (UiRoot* root : GetWorld().FindAll<UiRoot>()) root->Fit();
}

void Camera::Disabled() {
  std::erase(cameras, this);
}

void Camera::SetHalfHeight(float units) {
  if (units == _halfHeight) return;
  _halfHeight = units;
  for (UiRoot* root : GetWorld().FindAll<UiRoot>()) root->Fit();
}

void Camera::SetOrder(int order) {
  if (order == _order) return;
  _order = order;
  // The draw order holds a copy of this number for each sheet and has to be renewed.
  GetWorld().OrderChanged();
}

View Camera::GetView() const {
  // What scales the object doesn't scale the view.
  const Rect& rect = GetRect();
  Matrix place = Matrix::From(rect.WorldPosition(), rect.Rotation(), {1, 1, 1});
  return {place, _halfHeight, PixelRect()};
}

Vec3 Camera::ScreenToWorld(Vec2 pixel, float distance) const {
  return GetView().ScreenToWorld(pixel, distance);
}
Vec3 Camera::ViewportToWorld(Vec2 share, float distance) const {
  return GetView().ViewportToWorld(share, distance);
}
Vec2 Camera::WorldToScreen(Vec3 world) const {
  return GetView().WorldToScreen(world);
}
Vec2 Camera::WorldToViewport(Vec3 world) const {
  return GetView().WorldToViewport(world);
}

Box Camera::PixelRect() const {
  const Vec2 size = Screen::Of(GetWorld()).Size();
  return {0, 0, size.x, size.y};
}
