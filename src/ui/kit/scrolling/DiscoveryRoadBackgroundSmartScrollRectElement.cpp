#include "ui/kit/scrolling/DiscoveryRoadBackgroundSmartScrollRectElement.h"

#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Screen.h"

REGISTER_COMPONENT(DiscoveryRoadBackgroundSmartScrollRectElement);

void DiscoveryRoadBackgroundSmartScrollRectElement::Created() {
  _renderer = GetObject().GetOrAdd<SmartRenderer>();
  _image = GetObject().GetOrAdd<::Image>();
  // The pattern is as large on every screen.
  const Vec2 screen = Screen::Of(GetWorld()).Size();
  _image->OwnMaterial().SetFloat("_Tile", 0.01125f / (screen.x / screen.y));
  if (auto* keeper = FindAbove<Keeper>()) keeper->RegisterBackgroundRenderer(*this);
}
