/*
 * Shifts a bubble sideways by as much as it sticks out of the view when enabled, then puts the
 * arrow back.
 */
#include "ui/spare/UITooltipPositioner.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"

REGISTER_COMPONENT(UITooltipPositioner);

void UITooltipPositioner::Enabled() {
  if (!_bubbleRectTransform || !_arrowRectTransform) return;
  const View view = ViewOf(*_bubbleRectTransform);
  const float left = view.ViewportToWorld({0, 0}).x, right = view.ViewportToWorld({1, 0}).x;
  // Read before the bubble moves, as that may take the arrow with it.
  const Vec3 pointedAt = _arrowRectTransform->WorldPosition();
  const std::array<Vec3, 4> corners = _bubbleRectTransform->WorldCorners();
  // In a view from 0 to 400, a bubble from -30 to 170 moves by 30 - 0, so 30 to the right.
  Vec3 place = _bubbleRectTransform->WorldPosition();
  // One that is wider than the screen sticks out at both sides.
  place.x += std::max(left - corners[0].x, 0.f) - std::max(corners[2].x - right, 0.f);
  _bubbleRectTransform->SetWorldPosition(place);
  _arrowRectTransform->SetWorldPosition(pointedAt);
}
