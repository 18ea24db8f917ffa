/*
 * Hands drags on to other objects. One component forwards every event while it has a view. The
 * other decides once, when a drag begins, and `_routeToTarget` keeps that decision until the drag
 * ends or the component is disabled.
 */
#include "ui/kit/scrolling/DragRouting.h"

#include "engine/reflect/Register.h"
#include "engine/ui/controls/ScrollView.h"

REGISTER_COMPONENT(ForwardDragsToScrollRect);
REGISTER_COMPONENT(PassOnPointerHorizontalDrag);
REGISTER_COMPONENT(PassOnPointerVerticalDrag);

void ForwardDragsToScrollRect::OnBeginDrag(PointerEvent& event) {
  if (_scrollRect) Send(*_scrollRect, &DragHandler::OnBeginDrag, event);
}
void ForwardDragsToScrollRect::OnDrag(PointerEvent& event) {
  if (_scrollRect) Send(*_scrollRect, &DragHandler::OnDrag, event);
}
void ForwardDragsToScrollRect::OnEndDrag(PointerEvent& event) {
  if (_scrollRect) Send(*_scrollRect, &DragHandler::OnEndDrag, event);
}

void PassOnPointerDrag::OnBeginDrag(PointerEvent& event) {
  if (!_newTarget) {
    // The view found here is kept for later drags; the search runs again only when there is no
    // target.
    if (auto* outer = GetObject().FindInAncestors<ScrollView>()) _newTarget = outer->GetObject();
  }
  // The last step alone may point anywhere: a slow finger moves by a pixel at a time.
  const Vec2 way = event.position - event.pressPosition;
  const float x = std::abs(way.x), y = std::abs(way.y);
  // 30 across and 10 up goes to the target of a horizontal drag. An even diagonal stays with the
  // inner view.
  _routeToTarget = _newTarget && (_axis == Axis::Horizontal ? x > y : y > x);
  if (!_routeToTarget) return;
  Send(*_newTarget, &DragHandler::OnBeginDrag, event);
  HoldOwnView(event);
}

void PassOnPointerDrag::OnDrag(PointerEvent& event) {
  if (!_routeToTarget || !_newTarget) return;
  Send(*_newTarget, &DragHandler::OnDrag, event);
  // Repeated with every event, since its own view may begin to drag only after OnBeginDrag() has
  // run here.
  HoldOwnView(event);
}

void PassOnPointerDrag::OnEndDrag(PointerEvent& event) {
  // The flag is cleared even if the target has gone in the meantime.
  if (!std::exchange(_routeToTarget, false) || !_newTarget) return;
  Send(*_newTarget, &DragHandler::OnEndDrag, event);
}

void PassOnPointerDrag::HoldOwnView(PointerEvent& event) {
  // It gets the same events, before or after this component.
  auto* own = Get<ScrollView>();
  if (own && own->IsDragging()) own->OnEndDrag(event);
}
