/*
 * Plays a tooltip's "Shown" or "Hidden" state; showing one first announces Covered, and the start
 * of a card drag hides it.
 */
#include "match/hud/HudTooltip.h"

#include "core/GameEventDispatcher.h"
#include "core/ListenToAny.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "protocol/board/CardDragEvents.h"

REGISTER_COMPONENT(HudTooltip);

void HudTooltip::Enabled() {
  Listen(&HudTooltip::OnCovered);
  ListenToAny<CardDragBeginCommand>(*this, &HudTooltip::Hide);
}

void HudTooltip::Show() {
  DispatchEvent(Covered{});
  Get<Animator>()->Play("Shown");
}

void HudTooltip::Hide() {
  Get<Animator>()->Play("Hidden");
}
