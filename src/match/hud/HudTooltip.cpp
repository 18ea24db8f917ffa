#include "match/hud/HudTooltip.h"

#include "core/GameEventDispatcher.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(HudTooltip);

void HudTooltip::Enabled() {
  Listen(&HudTooltip::OnShown);
}

void HudTooltip::Show() {
  DispatchEvent(Shown{});
  Get<Animator>()->Play("Shown");
}

void HudTooltip::Hide() {
  Get<Animator>()->Play("Hidden");
}
