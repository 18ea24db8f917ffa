#include "ui/kit/layout/HideWhenNarrow.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(HideWhenNarrow);

void HideWhenNarrow::RectChanged() {
  for (const Ref<Object>& object : _objects) object->SetActive(GetRect().Width() >= _width);
}
