/*
 * Switches two sets of objects in opposition by the rectangle's width; exactly `_width` still
 * counts as wide.
 */
#include "ui/kit/layout/HideWhenNarrow.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(HideWhenNarrow);

void HideWhenNarrow::RectChanged() {
  const bool isNarrow = GetRect().Width() < _width;
  for (const Ref<Object>& object : _objects) object->SetActive(!isNarrow);
  for (const Ref<Object>& object : _instead) object->SetActive(isNarrow);
}
