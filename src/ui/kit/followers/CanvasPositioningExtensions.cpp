/*
 * Turns a pixel into a world position in two steps: first which game's strip of the screen it lies
 * in and where within that, then the matching point on the canvas.
 */
#include "ui/kit/followers/CanvasPositioningExtensions.h"

#include "core/settings/EditorConfig.h"
#include "engine/scene/Object.h"
#include "engine/ui/Screen.h"
#include "engine/ui/UiRoot.h"

namespace {
constexpr float kDistanceOfGames = 5000;
}

Vec3 CanvasPositioningExtensions::ViewportToCanvasPosition(const UiRoot& canvas,
                                                           Vec3 viewportPosition, int screenIndex) {
  const Vec2 size = canvas.GetRect().Size() * canvas.GetRect().WorldScale().Flat();
  // Counted from the centre: on a canvas 800 wide, 0.75 becomes 200, and screen index 1 moves that
  // to 5200.
  const Vec2 place = (viewportPosition.Flat() - Vec2{0.5f, 0.5f}) * size;
  return {place.x + float(screenIndex) * kDistanceOfGames, place.y};
}

Vec3 CanvasPositioningExtensions::ScreenToCanvasPosition(const UiRoot& canvas,
                                                         Vec3 screenPosition) {
  const Vec2 screen = Screen::Of(canvas.GetWorld()).Size();
  if (screen.x <= 0 || screen.y <= 0) return {};  // minimised
  const float width = screen.x / float(EditorConfig::Pref_NumberOfClients);
  // With two games on 2000 pixels each strip is 1000 wide, so x = 1500 gives index 1 and 0.5
  // within it.
  const float index = std::floor(screenPosition.x / width);
  return ViewportToCanvasPosition(
      canvas, {screenPosition.x / width - index, screenPosition.y / screen.y}, int(index));
}
