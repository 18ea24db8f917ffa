#include "ui/kit/layout/ScaleToFit.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ScaleToFit);

void ScaleToFit::RectChanged() {
  const Vec2 room = GetRect().Size(), size = _content->Size();
  if (size.x > 0 && size.y > 0) _content->SetScale(std::min(room.x / size.x, room.y / size.y));
}
