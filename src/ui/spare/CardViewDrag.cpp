/*
 * Shows or hides its whole object, children and all.
 */
#include "ui/spare/CardViewDrag.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"

REGISTER_COMPONENT(CardViewDrag);

void CardViewDrag::UpdateUI(bool show) {
  GetObject().SetActive(show);
}
