/*
 * Sets the frame's height after every frame to what the list's content and the parts around it
 * need, up to a limit.
 */
#include "ui/kit/layout/ShrinkToList.h"

#include "engine/reflect/Register.h"
#include "engine/ui/controls/ScrollView.h"

REGISTER_COMPONENT(ShrinkToList);

void ShrinkToList::AfterFrame() {
  Rect& frame = GetRect();
  // Taken before the first change below, as the size delta no longer tells it afterwards.
  if (!_margins) _margins = frame.SizeDelta().y;
  const float room = frame.Height() - frame.SizeDelta().y;
  const float around = frame.Height() - _list->Viewport().Height();
  // With a room of 1000 and margins of -200 the limit is 800. Content of 300 with 100 around it
  // needs 400, so the size delta becomes -600.
  const float height = std::min(_list->Content()->Height() + around, room + *_margins);
  frame.SetSizeDelta({frame.SizeDelta().x, height - room});
}
