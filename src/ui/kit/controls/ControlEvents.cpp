/*
 * Registers small helpers that pass input and state between controls, and holds the longer methods
 * of two of them.
 */
#include "ui/kit/controls/ControlEvents.h"

#include "engine/reflect/Register.h"
#include "engine/ui/controls/ScrollView.h"

REGISTER_COMPONENT(ClickListener);
REGISTER_COMPONENT(BoolEvents);
REGISTER_COMPONENT(OnDropdownOpenClose);
REGISTER_COMPONENT(TMPInputFieldScrollBypass);

void OnDropdownOpenClose::TurnArrow(float scaleY) {
  if (!arrow) return;
  const Vec3 scale = arrow->Scale();
  // Sets y to exactly 1 or -1, whatever it was, and keeps the other two.
  arrow->SetScale(Vec3(scale.x, scaleY, scale.z));
}

void TMPInputFieldScrollBypass::OnScroll(PointerEvent& event) {
  // Searched only while none is set, then kept. Without a view around it the event goes no
  // further.
  if (!_scrollRect) _scrollRect = GetObject().FindInAncestors<ScrollView>();
  if (_scrollRect) Send(*_scrollRect, &WheelHandler::OnScroll, event);
}
