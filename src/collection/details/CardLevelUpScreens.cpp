#include "collection/details/CardLevelUpScreens.h"

#include "collection/card/CardDataSubject.h"
#include "collection/card/CardSubjectData.h"
#include "collection/card/CardTouchController.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "core/scenes/SequenceManager.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "shop/ShopDatabaseService.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(CardLevelUpConfirmation);
REGISTER_COMPONENT(ScreenRewardsCollectedCard);
REGISTER_COMPONENT(CardLevelUpConfirmationShop);

namespace {
/// A quick player has his level while the overlay is still opening, when it ignores a close. Left
/// open, it would sell him the same level again.
void CloseConfirmation(OverlayScreen& overlay, Object& screen) {
  overlay.SetInteractable(false);
  const auto close = [&overlay, &screen] { overlay.Close([&screen] { screen.Destroy(); }); };
  if (overlay.IsOpening()) return overlay.AddOpenCallback(close);
  close();
}
}  // namespace

void CardLevelUpConfirmation::Created() {
  ListenToAny<CardLeveled>(*this, &CardLevelUpConfirmation::Close);
  Follow<CardDatabaseService>(*this, &CardLevelUpConfirmation::CloseWhenReached);
  ParseNextLevelData();
}

void CardLevelUpConfirmation::CloseWhenReached() {
  const auto card = dataSubject().Get<PlayerCardDataElement>();
  if (!card || card->TutorialSimulation()) return;
  const PlayerCardData& offered = card->PlayerCardData();
  const auto* cards = GetService<CardDatabaseService>();
  if (cards->GetPlayerCardData(offered.CardId).Level > offered.Level) Close();
}

void CardLevelUpConfirmation::Started() {
  GetService<AudioManagerService>()->PlaySfxUI("Card Level Up Screen Appear");
}

uint32_t CardLevelUpConfirmation::CurrentLevel() const {
  const auto card = dataSubject().Get<PlayerCardDataElement>();
  return card ? card->PlayerCardData().Level : 0;
}

void CardLevelUpConfirmation::ParseLevelData(uint32_t level) {
  const auto card = dataSubject().Get<PlayerCardDataElement>();
  if (!card) return;
  ShowCardLevel(int32_t(card->PlayerCardData().CardId),
                GetService<CardDatabaseService>()->GetCardLevel(level));
}

void CardLevelUpConfirmation::Close() {
  CloseConfirmation(*Find<OverlayScreen>(), GetObject());
}

void ScreenRewardsCollectedCard::PlayCardLevelUpSequence(const CardLeveled& event,
                                                         std::function<void()> onFinished) {
  ++_queued;
  GetService<SequenceManager>()->EnqueueSequence(Celebrate(event, std::move(onFinished)),
                                                 SequenceTag::CardRewards);
}

Task ScreenRewardsCollectedCard::Celebrate(CardLeveled event, std::function<void()> onFinished) {
  _presentComplete = false;
  GetObject().SetActive(true);
  const auto& cards = *GetService<CardDatabaseService>();
  dataSubject().Set(PlayerCardDataElement(cards.GetPlayerCardData(event.CardId), 0, false));
  ParseLevelData(event.Level);
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Purchase Card");

  co_await Until([this] { return _presentComplete; });
  if (onFinished) onFinished();
  DispatchEvent(CardRewardsCollectedComplete{int32_t(event.CardId), int32_t(event.Level), *this});
  GetObject().SetActive(false);
  if (--_queued == 0) GetObject().Destroy();
}

void ScreenRewardsCollectedCard::Close() {
  _animator->Trigger("Close");
}

void CardLevelUpConfirmationShop::Created() {
  ListenToAny<CardLeveled, CardLevelProductPurchased>(*this, &CardLevelUpConfirmationShop::Close);
  DataSubject& subject = *Get<DataSubject>();
  const auto element = subject.Get<PlayerCardDataElement>();
  if (!element) return;
  const PlayerCardData& copy = element->PlayerCardData();
  CardDataSubject& card = Instantiate(_cardTemplate, _cardRoot);
  DataSubjectExtensions::ParseCardDataToSubjectByCardId(card, int32_t(copy.CardId), *this);
  card.GetObject().GetOrAdd<CardTouchController>().SetupDefault();
  subject.Set(*card.CardDataElement());
  subject.Set(StringDataElement(card.GetCardDbRecord().name), "CardName");
  subject.Set(IntDataElement(copy.Level), "FormerLevel");
  subject.Set(IntDataElement(copy.Level + 1), "RewardLevel");
}

void CardLevelUpConfirmationShop::Close() {
  CloseConfirmation(*_screen, GetObject());
}
