/*
 * Presents the opening of a pack, from the closed wrapping to the card and its rebate. Initialize
 * fills the views and has to come first; then PresentSequence queues the show for a bought pack,
 * while Present runs it at once. The animation drives the rest through OnFocus, OnRewardDisplayed
 * and OnFinished, and OnTap may cut it short.
 */
#include "shop/packs/ScreenRewardCardPack.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardTouchController.h"
#include "cards/card/DynamicCardContainer.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "core/scenes/SequenceManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "shop/packs/CardPackScreens.h"
#include "shop/packs/CardPackView.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(ScreenRewardCardPack);

void ScreenRewardCardPack::Disabled() {
  // A bought pack whose card wasn't displayed yet goes back to OpenPack, to be presented again.
  // One shown through Present isn't, because only PresentSequence sets _isBought.
  const auto* shop = GetService<ShopDatabaseService>();
  // After a log-out it is nobody's.
  if (!_isBought || _rewardDisplayed || !shop || !shop->CardShopResearchPacks()) return;
  ScreenCardPackDetails::OpenPack(*shop, _pack);
}

void ScreenRewardCardPack::Initialize(const ResearchPack& pack) {
  _pack = pack;
  _cardPackView->Initialize(pack, 1, false);
  // A quantity of 0 hides the counter on the opened pack, while the closed one shows 1.
  _openedPackView->Initialize(pack, 0, false);
  const auto cardId = int32_t(pack.Result.CardId);
  const CardDbRecord& record = GetService<CardDatabaseService>()->GetRecord(cardId);
  _cardDynamicContainer->SetSubjectData({.card_db_record = record}, false, false);
  if (CardDataSubject* card = _cardDynamicContainer->CardSubject()) {
    // The card covers much of the screen, all of which takes the tap.
    auto& touch = *card->Get<CardTouchController>();
    touch.SetupDefault();
    touch.OnShortPress = [this] { OnTap(); };
  }
  _dataSubject->Set(StringDataElement(pack.Name), "Name");
  _dataSubject->Set(BoolDataElement(record.card_type == CardType::Friend), "IsFriend");
  _dataSubject->Set(CurrencyDataElement(ParseCurrency(pack.Result.RebateType),
                                        int32_t(pack.RebateAmount), cardId));
}

void ScreenRewardCardPack::PresentSequence(std::function<void()> onFocus) {
  _isBought = true;
  _onFocusAction = std::move(onFocus);
  GetService<SequenceManager>()->EnqueueSequence(Presentation(), SequenceTag::CardPackOpen);
}

void ScreenRewardCardPack::Present() {
  GetObject().SetActive(true);
  Run(Presentation());
}

Task ScreenRewardCardPack::Presentation() {
  GetObject().SetActive(true);
  _anim->Set("Rebate", HasRebate());
  GetService<AudioManagerService>()->PlaySfxUI("Pack Opening Sequence");
  // The next one opens over it.
  co_await Until([this] { return ScreenManager::IsLeaving(GetObject()); });
}

void ScreenRewardCardPack::OnFocus() {
  // The action is emptied before it runs, so it is called once even if both the clip and a tap get
  // here.
  if (const auto action = std::exchange(_onFocusAction, {})) action();
}

void ScreenRewardCardPack::OnTap() {
  // Once the reward is displayed a tap triggers "Tapped". Before that it counts only during
  // "Shake", where it jumps to the idle state that fits the rebate.
  if (_rewardDisplayed) return _anim->Trigger("Tapped");
  if (!_anim->IsIn("Shake")) return;  // the card is just coming
  // The clip that is skipped may not have told it yet.
  OnFocus();
  _anim->Play(HasRebate() ? "Idle_Rebate" : "Idle");
}
