/*
 * Registers its object as a cell with a scroll view above it, adding a SmartRenderer if it has
 * none; without such a view nothing is added.
 */
#include "ui/spare/SmartScrollRectElement.h"

#include "engine/reflect/Register.h"
#include "engine/ui/controls/Scrollbar.h"
#include "ui/kit/scrolling/SmartRenderer.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

REGISTER_COMPONENT(SmartScrollRectElement);

void SmartScrollRectElement::Created() {
  auto* view = FindAbove<SmartScrollRect>();
  if (view) view->RegisterSmartRenderer(GetObject().GetOrAdd<SmartRenderer>());
}
