/*
 * Moves a tooltip below this object while it is shown and keeps a record of its parent, so that
 * hiding can put it back. In between, every frame holds it beside its target within the viewport.
 */
#include "ui/kit/followers/TooltipAnimator.h"

#include <algorithm>

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"
#include "ui/kit/UI.h"

REGISTER_COMPONENT(TooltipAnimator);

void TooltipAnimator::Enabled() {
  Listen(&TooltipAnimator::OnTooltip);
}

void TooltipAnimator::OnTooltip(const TooltipEvent& event) {
  if (!event.tooltip) return;
  Object& tooltip = event.tooltip->GetObject();
  const auto record = std::ranges::find(_lifted, event.tooltip, &TooltipRecord::tooltip);
  if (event.isVisible) {
    if (tooltip.Parent() == &GetObject()) return;
    if (record == _lifted.end()) {
      _lifted.push_back({event.tooltip, tooltip.Parent(), event.followTarget});
    } else {
      record->FollowTarget = event.followTarget;
    }
    tooltip.SetParent(&GetObject(), Keep::World);
    event.tooltip->SetScale(1);
    // Places it at once. This may erase records, so `record` must not be used after it.
    EachFrame();
  } else if (record != _lifted.end()) {
    // Copied out, since erasing the record would take it along.
    const Ref<Object> home = record->OriginalParent;
    _lifted.erase(record);
    // Its old parent is gone, so there is nowhere to return to.
    if (!home) return tooltip.Destroy();
    tooltip.SetParent(home.Get(), Keep::World);
    event.tooltip->SetWorldPosition(home->GetRect().WorldPosition());
  }
}

void TooltipAnimator::EachFrame() {
  // Both are used unchecked below, so records that have lost either go first.
  std::erase_if(_lifted, [](const auto& each) { return !each.tooltip || !each.FollowTarget; });
  for (const TooltipRecord& each : _lifted) {
    UI::ConstrainRectTransformToViewport(*each.tooltip, each.FollowTarget->WorldPosition(),
                                         UiRoot::Of(GetObject()), GetRect().WorldPosition().z);
  }
}
