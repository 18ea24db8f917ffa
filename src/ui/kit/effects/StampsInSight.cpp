#include "ui/kit/effects/StampsInSight.h"

#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Rect.h"
#include "engine/ui/GroupFade.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(StampsInSight);

void StampsInSight::Enabled() {
  if (IsInSight()) Get<Animator>()->Play("Stamp");
}

/// A page fades in, or slides in from beside the place that it fills; a window springs up.
bool StampsInSight::IsInSight() const {
  if (GroupFade::AlphaOf(GetObject()) < 1) return false;
  for (Object* each = &GetObject(); each; each = each->Parent()) {
    const Rect& rect = each->GetRect();
    const bool fills =
        rect.AnchorMin() == Vec2() && rect.AnchorMax() == Vec2(1, 1) && rect.SizeDelta() == Vec2();
    if (fills && rect.AnchoredPosition() != Vec2()) return false;
    const auto* window = each->Get<OverlayScreen>();
    if (window && window->IsOpening()) return false;
  }
  return true;
}
