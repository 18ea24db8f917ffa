/*
 * Shows one won slot close up: `Present` fills the view and starts a clip, which calls back for
 * its sounds and its end, while a skip event only triggers the animator.
 */
#include "modes/bytezone/ScreenArcadeRewardReveal.h"

#include "core/GameEventDispatcher.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "ui/binding/DataSubject.h"

REGISTER_COMPONENT(ScreenArcadeRewardReveal);

void ScreenArcadeRewardReveal::Enabled() {
  Listen(&ScreenArcadeRewardReveal::OnSkip);
}

void ScreenArcadeRewardReveal::Present(const DataSubject& source, bool grandPrize,
                                       std::function<void()> onCloseComplete) {
  // The data goes in before the object is activated, so the clip starts with the right prize.
  _subject->CopyData(&source);
  _onComplete = std::move(onCloseComplete);
  GetObject().SetActive(true);
  _anim->Set(grandPrize ? "PresentGrandPrize" : "Present", true);
}

void ScreenArcadeRewardReveal::OnSkip(const SkipEnergizeAnimation&) {
  _anim->Trigger("Skip");
}

void ScreenArcadeRewardReveal::OnComplete() {
  _isClosing = true;
  // The callback is emptied before it runs, so a second call can't repeat it.
  if (_onComplete) std::exchange(_onComplete, nullptr)();
}

void ScreenArcadeRewardReveal::PlayPrizeBuildUpSFX() {
  PlayMachineSound(*this, "Prize Build Up");
}

void ScreenArcadeRewardReveal::PlayPrizeRevealSFX() {
  PlayMachineSound(*this, "Item Reveal");
}
