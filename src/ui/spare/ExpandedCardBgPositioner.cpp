/*
 * Moves only the upper edge: an area 500 high at 0.72 gives an offset of -360.
 */
#include "ui/spare/ExpandedCardBgPositioner.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ExpandedCardBgPositioner);

void ExpandedCardBgPositioner::Position() {
  if (!_topArea) return;
  Rect& rect = GetRect();
  rect.SetOffsets(rect.OffsetMin(), {rect.OffsetMax().x, -_topArea->Height() * _percFromTop});
}
