/*
 * Plays the reveal of one skin, driven partly by its owner and partly by its animation. The owner
 * calls Initialize, then Reveal, and later Exit or OnMoveToSummary; in between, the animation
 * calls PlaySFX, PlayParticles and OnAnimationComplete. _isAnimating mutes the sound after a skip,
 * and _hasBurst keeps the burst from running twice. The colour tween and the final grey write the
 * same tint, so the tween is stopped before the grey is set.
 */
#include "cards/skins/CosmeticRevealWidget.h"

#include "cards/CardViewBoard.h"
#include "cards/skins/SkinScreens.h"
#include "cards/skins/WidgetCosmetic.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/device/Format.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"

REGISTER_COMPONENT(CosmeticRevealWidget);

namespace {
constexpr const char* kRevealSounds[] = {"Shop/Reveal Common Cosmetic", "Shop/Reveal Rare Cosmetic",
                                         "Shop/Reveal Epic Cosmetic",
                                         "Shop/Reveal Legendary Cosmetic"};
// The share taken off, not the brightness left: GrayOut(0.3) tints with 0.7.
constexpr float kDuplicateGrey = 0.3f;
/// So fast that the reveal is over within a frame.
constexpr float kSkippedRevealSpeed = 10000;
}  // namespace

void CheerAboutSkin(CardViewBoard& character) {
  character.AnimateCharacter("activate", {.FallbackAnimMissing = [&character] {
                               character.AnimateCharacter("energize");
                             }});
  character.SetIdlesUntilVar(2);
  character.PlaySFX("FX_Energize", false);
}

void CosmeticRevealWidget::Initialize(const CosmeticPlayerInfo& cosmetic) {
  _cosmeticWidget->NetworkInjectData(cosmetic, false, true);
  _cosmeticWidget->SetIsSelected(false);
  // NetworkInjectData has set the lock by the player's record, so it is taken off after that. This
  // call also tints the character, which is why the dark shape comes last.
  _cosmeticWidget->ToggleLockAssets(false);
  SetColored(0);
}

void CosmeticRevealWidget::Reveal(bool isNew) {
  GetObject().SetActive(true);
  _anim->Trigger("Reveal");
  _isAnimating = true;
  _isNew = isNew;
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Friend Drop Onto Screen");
}

size_t CosmeticRevealWidget::Rarity() const {
  // Clamped to the four sounds, so a rarity of 5 plays the sound of 3. The effect lists are read
  // with at(), which throws if they are shorter.
  return size_t(std::clamp<int32_t>(_cosmeticWidget->Cosmetic().Record.Rarity, 0, 3));
}

void CosmeticRevealWidget::PlaySFX() {
  if (_isAnimating) GetService<AudioManagerService>()->PlaySfxUI(kRevealSounds[Rarity()]);
}

void CosmeticRevealWidget::PlayParticles() {
  // After a skip the animation still comes past here.
  if (std::exchange(_hasBurst, true)) return;
  if (_isAnimating) {
    Instantiate(_friendRevealBurst.at(Rarity()), _burstRoot);
    if (_isNew) Instantiate(_friendRevealSpotlight.at(Rarity()), _spotlightRoot);
  }
  _coloring = Animate(
      this, [] { return 0.f; }, &CosmeticRevealWidget::SetColored, 1, 1.0 / 6);
  CheerAboutSkin(_cosmeticWidget->CardBoardView());
  if (!_isNew) return;
  _cosmeticWidget->StartUnlockFX();
  ScaleTo(*_newTag, 1, 0.15).Ease(Ease::OutBack);
}

void CosmeticRevealWidget::SetColored(float share) {
  _cosmeticWidget->CardBoardView().SetSkeletonColor(Lerp(_shapeColor, Color(), share));
}

void CosmeticRevealWidget::StopParticles() {
  for (const Ref<Object>& root : {_burstRoot, _spotlightRoot}) {
    for (Object* effect : root->Children()) effect->SetActive(false);
  }
}

void CosmeticRevealWidget::Exit() {
  _anim->SetSpeed(1);
  _anim->Trigger("Exit");
  _isAnimating = true;
}

void CosmeticRevealWidget::OnAnimationComplete() {
  SetFinalState();
  _anim->SetSpeed(1);
  _isAnimating = false;
}

void CosmeticRevealWidget::SetFinalState() {
  _coloring.Stop();
  _cosmeticWidget->GrayOut(_isNew ? 0 : kDuplicateGrey);
}

void CosmeticRevealWidget::AddCredits(int32_t amount) {
  CompleteTweens(*_creditsTag);
  ScaleTo(*_creditsTag, 1, 0.5).Ease(Ease::OutBack);
  // Counts from the number on show up to amount, which is a total and isn't added: after 100, a
  // call with 250 runs from 100 to 250.
  Animate(
      this, [this] { return _numCreditsDisplayed; }, &CosmeticRevealWidget::ShowCredits, amount, 2)
      .Ease(Ease::OutQuad);
  _coloring.Stop();
  _cosmeticWidget->GrayOut(kDuplicateGrey);
}

void CosmeticRevealWidget::ShowCredits(int32_t credits) {
  _numCreditsDisplayed = credits;
  _creditsText->SetText("+" + Format::Number(credits, "N0"));
}

void CosmeticRevealWidget::RequestSkip() {
  // Its last call sets the speed back.
  _anim->SetSpeed(kSkippedRevealSpeed);
  // Runs while _isAnimating may still be true, so a burst that hasn't come yet is made here and
  // then hidden by StopParticles. The tweens it starts exist before CompleteTweens is called. If
  // the burst came earlier, this does nothing.
  PlayParticles();
  StopParticles();
  CompleteTweens(GetObject());
  _isAnimating = false;
  SetFinalState();
}

void CosmeticRevealWidget::OnMoveToSummary() {
  auto& button = _cosmeticWidget->GetObject().GetOrAdd<Button>();
  // Removed first, so that after a second call one tap doesn't open the screen twice.
  button.clicked.Remove(*this);
  button.clicked.Add(this, &CosmeticRevealWidget::OpenSelection);
  _cosmeticWidget->ShowName();
  _anim->Play("Summary");
  SetFinalState();
}

void CosmeticRevealWidget::OpenSelection() {
  const int32_t cardId = _cosmeticWidget->Cosmetic().Record.CardId;
  GetService<ScreenManager>()->Get<ISkinSelection>(
      [card = GetService<CardDatabaseService>()->GetRecord(cardId)](ISkinSelection& screen) {
        screen.Initialize(card, -1);
      });
}
