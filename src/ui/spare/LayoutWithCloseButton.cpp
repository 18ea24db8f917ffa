/*
 * Looks every frame whether a second child is active, stops counting there, and switches itself
 * off without a close button.
 */
#include "ui/spare/LayoutWithCloseButton.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Layout.h"

REGISTER_COMPONENT(LayoutWithCloseButton);

void LayoutWithCloseButton::AfterFrame() {
  if (!_closeBtnLayoutElement) return SetEnabled(false);
  int active = 0;
  for (const Object* child : GetObject().Children()) {
    if (child->IsActiveInHierarchy() && ++active == 2) break;
  }
  _closeBtnLayoutElement->SetIgnoreLayout(active < 2);
}
