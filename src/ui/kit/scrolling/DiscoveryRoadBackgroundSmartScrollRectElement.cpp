/*
 * Gets or adds the tile's image and makes the tile known to a keeper above it, if there is one.
 */
#include "ui/kit/scrolling/DiscoveryRoadBackgroundSmartScrollRectElement.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(DiscoveryRoadBackgroundSmartScrollRectElement);

void DiscoveryRoadBackgroundSmartScrollRectElement::Created() {
  // Must be set before registering, as Pattern() dereferences it and the keeper may ask at once.
  _pattern = GetObject().GetOrAdd<RawImage>();
  if (auto* keeper = FindAbove<Keeper>()) keeper->RegisterBackgroundRenderer(*this);
}
