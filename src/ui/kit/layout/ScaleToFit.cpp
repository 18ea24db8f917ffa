#include "ui/kit/layout/ScaleToFit.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ScaleToFit);

void ScaleToFit::RectChanged() {
  const Vec2 room = GetRect().Size(), size = _content->Size();
  // What wakes within a layout has no room yet.
  const bool isLaidOut = room.x > 0 && room.y > 0 && size.x > 0 && size.y > 0;
  if (isLaidOut) _content->SetScale(std::min(room.x / size.x, room.y / size.y));
}
