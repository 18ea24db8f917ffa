#include "match/hud/HudTooltip.h"

#include "core/GameEventDispatcher.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(HudTooltip);

void HudTooltip::Enabled() {
  Listen(&HudTooltip::OnCovered);
}

void HudTooltip::Show() {
  DispatchEvent(Covered{});
  Get<Animator>()->Play("Shown");
}

void HudTooltip::Hide() {
  Get<Animator>()->Play("Hidden");
}
