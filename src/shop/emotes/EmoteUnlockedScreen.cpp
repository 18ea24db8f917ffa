/*
 * Celebrates an emote on a screen of its own. Show hands the opening to ::Celebrate and looks the
 * emote up only when its turn comes; PlayUnlockSequence then puts it in place and runs the timed
 * task that hides the screen again.
 */
#include "shop/emotes/EmoteUnlockedScreen.h"

#include "cards/rewards/EmoteUnlockView.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/emotes/EmoteService.h"
#include "data/rewards/Celebrate.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"

REGISTER_COMPONENT(EmoteUnlockedScreen);

void EmoteUnlockedScreen::Show(const Component& context, uint32_t emoteId) {
  const auto* emotes = context.GetService<EmoteService>();
  ::Celebrate(*emotes, [emotes, emoteId] {
    const auto found = emotes->Emotes().find(emoteId);
    if (found == emotes->Emotes().end()) return;
    emotes->GetService<ScreenManager>()->Get<EmoteUnlockedScreen>(
        [emote = found->second](auto& screen) { screen.PlayUnlockSequence(emote); });
  });
}

void EmoteUnlockedScreen::PlayUnlockSequence(const Emote& emote) {
  RecycleAllWidgets();
  Spawn(_emoteUnlockViewTemplate, _spawnLocation).Initialize(emote);
  GetObject().SetActive(true);
  // Both have to end first: the old task would hide the screen in the middle of the new
  // celebration, and a fade that still runs would work against the alpha that Celebrate sets to 1.
  _runningCelebration.Stop();
  StopTweens(*_screenFadeGroup);
  _runningCelebration = Run(Celebrate());
}

Task EmoteUnlockedScreen::Celebrate() {
  GetService<AudioManagerService>()->PlaySfxUI("Unlock Card");
  _screenFadeGroup->SetAlpha(1);
  _unlockAnimation->Trigger("Open");
  co_await Pause(3);
  _unlockAnimation->Trigger("Close");
  co_await Pause(0.3);
  co_await FadeTo(*_screenFadeGroup, 0, 0.1);
  GetObject().SetActive(false);
}
