/*
 * Lays out a pack's cards on a panel, either to browse them or to open a pack that has been won.
 * The shared Init spawns the cards and records their animators and the place of the activated one;
 * the reward screen relies on both when it moves its light. OpenPack starts that light, and
 * PackOpenAnimationComplete, which the template can call, starts the result: a rebate or the
 * activation of the card. The small widget shows the same cards as pictures and opens the browsing
 * screen on a tap.
 */
#include "progression/packs/ScreenResearchPack.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardRegularView.h"
#include "cards/card/CardTouchController.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "progression/unlocks/SplashScreens.h"
#include "protocol/progression/Milestone.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ScreenResearchPack);
REGISTER_COMPONENT(RewardScreenResearchPack);
REGISTER_COMPONENT(RewardResearchPackWidget);

void ScreenResearchPack::Init(const std::vector<int32_t>& cardIds, int32_t activatedCard,
                              bool disallowPurchase) {
  _openPackButton->SetActive(activatedCard > 0);
  _closeButton->SetActive(activatedCard <= 0);
  // Init can run again on the same screen: old cards, their animators and the index go together,
  // since the index points into the animators.
  for (Object* old : _cardContainer->GetObject().Children()) old->Discard();
  _animators.clear();
  _activatedCardIndex = -1;
  for (const CardDbRecord* record : GetService<CardDatabaseService>()->GetRecords(cardIds)) {
    CardDataSubject& card = Instantiate(_cardTemplate, _cardContainer);
    card.ParseCardData({.card_db_record = *record});
    if (record->card_template_id == activatedCard) {
      // The place among the spawned cards, taken before this card's own animator is added. It
      // stays -1 when the activated card is not in the list.
      _activatedCardIndex = int(_animators.size());
      _activatedCardSubject = card;
    }
    if (disallowPurchase || _activatedCardIndex >= 0) {
      card.UpdatePurchasedState(PurchaseState::NotPurchasable);
    }
    card.Get<CardTouchController>()->SetupDetailsViewable(card);
    _animators.emplace_back(card.Get<Animator>());
  }
}

void ScreenResearchPack::OpenScreen() {
  GetObject().SetActive(true);
  _screen->Open();
}

void ScreenResearchPack::CloseScreen() {
  // A request to close is dropped while the screen is still opening.
  if (_screen->IsOpening()) return;
  _boxAnim->Trigger("ScreenClose");
  _screen->Close([this] { GetObject().Destroy(); });
}

void RewardScreenResearchPack::Init(const ResearchPack& pack) {
  _cardId = pack.Result.CardId;
  // Without a rebate type the amount is kept at 0, which is how ShowResult later tells a new card
  // from a rebate.
  _rebateAmount = pack.Result.RebateType.empty() ? 0 : pack.RebateAmount;
  _displayCard->ParseCardData(
      {.card_db_record = GetService<CardDatabaseService>()->GetRecord(int32_t(_cardId))});
  Set(StringDataElement(pack.Name), "Name");
  Set(CurrencyDataElement(ParseCurrency(pack.Result.RebateType), int32_t(_rebateAmount),
                          int32_t(_cardId)));
  const std::vector<int32_t> contents(pack.Contents.CardIds.begin(), pack.Contents.CardIds.end());
  ScreenResearchPack::Init(contents, int32_t(_cardId), true);
}

void RewardScreenResearchPack::OpenPack() {
  GetService<AudioManagerService>()->PlaySfxUI("Researcher Pack Open");
  _openPackButton->SetActive(false);
  Run(RunHighlight());
}

Task RewardScreenResearchPack::RunHighlight() {
  _boxAnim->Trigger("Open");
  // A card that isn't among the contents leaves the light nowhere to land.
  const int cards = int(_animators.size());
  // Two full rounds and then up to the chosen card. With 5 cards and index 3 there are 13 steps:
  // cards 0 to 4 twice, then 0, 1 and 2; the chosen one, next in turn, is lit by ShowResult. With
  // 0 steps the loop is skipped, so nothing is divided by zero, and the box still gets "Landed".
  const int steps = _activatedCardIndex < 0 ? 0 : _activatedCardIndex + 2 * cards;
  for (int i = 0; i < steps; ++i) {
    // The curve is read from 0 up to just below 1. A value of 0 gives full speed and 0.25 seconds
    // a card, a value of 1 gives speed 0.7 and 1.05 seconds.
    const float slowness = _animateDelayCurve.At(float(i) / float(steps));
    const Ref<Animator> card = _animators[size_t(i % cards)];
    card->Set("Highlight", true);
    card->SetSpeed(1 - 0.3f * slowness);
    co_await Pause(0.25 + 0.8 * slowness);
    card->Set("Highlight", false);
  }
  _boxAnim->Trigger("Landed");
}

void RewardScreenResearchPack::PackOpenAnimationComplete() {
  Run(ShowResult());
}

Task RewardScreenResearchPack::ShowResult() {
  if (_activatedCardIndex >= 0) {
    Animator& chosen = *_animators[size_t(_activatedCardIndex)];
    // The light passed this card twice and may have left it slowed down.
    chosen.SetSpeed(1);
    chosen.Set("Selected", true);
    co_await Pause(2);
    _activatedCardSubject->UpdatePurchasedState(PurchaseState::Owned);
  }
  if (_rebateAmount != 0) {
    _displayCard->Get<CardRegularView>()->ToggleDarken(true);
    _boxAnim->Set("Rebate", true);
    Set(IntDataElement(_rebateAmount), "Rebate");
    co_await Pause(4);
  } else {
    co_await GetService<SplashScreens>()->ShowCardActivation(_cardId);
  }
  for (const Ref<Animator>& card : _animators) {
    card->Set("Done", false);
    card->Set("Selected", false);
  }
  _boxAnim->Trigger("Close");
}

void RewardResearchPackWidget::Init(std::vector<int32_t> cardIds) {
  _cardIds = std::move(cardIds);
  for (const CardDbRecord* record : GetService<CardDatabaseService>()->GetRecords(_cardIds)) {
    Instantiate(_cardTemplate, _cardContainer)
        .Set(AssetKeyDataElement(record->GetSpriteAssetPath()));
  }
}

void RewardResearchPackWidget::OnClick() {
  // The screen is handed over in a callback, so the ids travel in it as a copy. Card 0 means that
  // none is activated: the close button is shown instead of the one that opens the pack.
  GetService<ScreenManager>()->Get<ScreenResearchPack>(
      [tile = Ref(*this), cardIds = _cardIds](ScreenResearchPack& screen) {
        screen.CopyData(tile.Get());
        screen.Init(cardIds, 0, false);
        screen.OpenScreen();
      });
}
