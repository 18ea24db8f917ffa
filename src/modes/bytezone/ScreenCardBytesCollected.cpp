/*
 * Shows won card bytes as a row of tiles and waits for a tap. `Present` builds the tiles and
 * starts `RevealTiles`, which unlocks the button at its end. `Close` then only triggers the
 * closing animation; `OnClosed` destroys the screen and tells the caller.
 */
#include "modes/bytezone/ScreenCardBytesCollected.h"

#include "core/ServiceLocator.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "progression/rewards/RevealWidgets.h"

REGISTER_COMPONENT(ScreenCardBytesCollected);

void ScreenCardBytesCollected::Present(const std::vector<Reward>& rewards,
                                       std::function<void()> onCloseComplete) {
  _onCloseComplete = std::move(onCloseComplete);
  // No tap can close the screen until `RevealTiles` has started the last tile.
  _fullscreenSkipBtn->SetInteractable(false);
  _continueText->SetAlpha(0);
  GetObject().SetActive(true);
  for (const Reward& reward : rewards) {
    CardByteRevealWidget& tile = Instantiate(_revealTemplate, _rewardsLayoutRoot);
    tile.Initialize(reward.Id, reward.Amount,
                    GetService<CardDatabaseService>()->GetPlayerCardData(reward.Id), false);
    tile.OnMoveToSummary();
    _reveals.emplace_back(tile);
  }
  // With 4 tiles and room for 3, the row is pinned to the left edge and its scroll view switched
  // on.
  if (int(rewards.size()) > _tilesInView) {
    _rewardsLayoutRoot->SetAnchors({0, 0.5f}, {0, 0.5f});
    _rewardsLayoutRoot->SetPivot({0, 0.5f});
    _rewardsLayoutRoot->GetObject().FindAbove<ScrollView>()->SetEnabled(true);
  }
  // On a slow line the cards' new totals come while they are shown.
  Follow<CardDatabaseService>(*this, &ScreenCardBytesCollected::ShowTotals);
  Run(RevealTiles());
}

void ScreenCardBytesCollected::ShowTotals() {
  for (const Ref<CardByteRevealWidget>& tile : _reveals) tile->ShowTotal();
}

Task ScreenCardBytesCollected::RevealTiles() {
  co_await NextFrame();  // a closed bag first writes what is in it
  for (const Ref<CardByteRevealWidget>& tile : _reveals) {
    // Each tile runs by itself, so the reveals overlap: at 0.25 seconds apart, the fourth starts
    // after 0.75 and the button unlocks after 1.
    Run(tile->Reveal());
    co_await Pause(_revealOffsetDuration);
  }
  FadeTo(*_continueText, 1, _continueFadeTime).Ease(Ease::InOutCirc);
  _fullscreenSkipBtn->SetInteractable(true);
}

void ScreenCardBytesCollected::OnRowShown() {
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Unlock Friend Cosmetic");
}

void ScreenCardBytesCollected::Close() {
  // A second tap while the screen closes would repeat the sound and the trigger.
  if (std::exchange(_isClosing, true)) return;
  _fullscreenSkipBtn->SetInteractable(false);
  GetService<AudioManagerService>()->PlaySfxUI("Challenge Mode/Regular Prize Collect");
  _animator->Trigger("Out");
}

void ScreenCardBytesCollected::OnClosed() {
  GetObject().Destroy();
  if (_onCloseComplete) std::exchange(_onCloseComplete, nullptr)();
}
