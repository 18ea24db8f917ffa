/*
 * Runs two screens on the same reward panel: one offers a card's next level, the other celebrates
 * a level that has been reached. The confirmation takes its card from its subject, follows the
 * card database and closes itself once the offer is out of date. The celebration leaves out that
 * start-up work; it sets the card itself for each event and waits in a coroutine until its closing
 * animation has ended.
 */
#include "collection/details/CardLevelUpScreens.h"

#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "core/scenes/SequenceManager.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "shop/cards/CardLevelUpConfirmationShop.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(CardLevelUpConfirmation);
REGISTER_COMPONENT(ScreenRewardsCollectedCard);

namespace {
constexpr const char* kAppearSound = "Card Level Up Screen Appear";
}  // namespace

void CardLevelUpConfirmation::Created() {
  ListenToAny<CardLeveled>(*this, &CardLevelUpConfirmation::Close);
  Follow<CardDatabaseService>(*this, &CardLevelUpConfirmation::CloseWhenReached);
  ParseNextLevelData();
}

void CardLevelUpConfirmation::CloseWhenReached() {
  const auto card = dataSubject().Get<PlayerCardDataElement>();
  // A simulated level-up is not measured against the player's real card.
  if (!card || card->TutorialSimulation()) return;
  const PlayerCardData& offered = card->PlayerCardData();
  const auto* cards = GetService<CardDatabaseService>();
  // The offer keeps the level from when it was opened: offered at 3, the screen stays while the
  // database says 3 and closes at 4.
  if (cards->GetPlayerCardData(offered.CardId).Level > offered.Level) Close();
}

void CardLevelUpConfirmation::Started() {
  CloseWhenReached();  // while it was loading
  GetService<AudioManagerService>()->PlaySfxUI(kAppearSound);
}

uint32_t CardLevelUpConfirmation::CurrentLevel() const {
  const auto card = dataSubject().Get<PlayerCardDataElement>();
  // Without a card this gives 0, and ParseLevelData then returns before it looks up a level.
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

void CardLevelUpConfirmation::OnClickClose() {
  // Holds back only the player's click; the listeners call Close directly, even while the group is
  // busy.
  if (!Find<BusyGroup>()->IsBusy()) Close();
}

void ScreenRewardsCollectedCard::PlayCardLevelUpSequence(const CardLeveled& event,
                                                         std::function<void()> onFinished) {
  // Counted before queueing, so that a celebration that ends knows of those still waiting. With
  // two queued, the first leaves 1 and the object stays; the second reaches 0 and destroys it.
  ++_queued;
  GetService<SequenceManager>()->EnqueueSequence(Celebrate(event, std::move(onFinished)),
                                                 SequenceTag::CardRewards);
}

// Both parameters are taken by value because the coroutine outlives the call that queued it.
Task ScreenRewardsCollectedCard::Celebrate(CardLeveled event, std::function<void()> onFinished) {
  // The former celebration left this true, and the wait below would end at once.
  _presentComplete = false;
  GetObject().SetActive(true);
  const auto& cards = *GetService<CardDatabaseService>();
  // Must precede ParseLevelData, which reads the card from this element.
  dataSubject().Set(PlayerCardDataElement(cards.GetPlayerCardData(event.CardId), 0, false));
  ParseLevelData(event.Level);
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Purchase Card");
  GetService<AudioManagerService>()->PlaySfxUI(kAppearSound);

  co_await Until([this] { return _presentComplete; });
  if (onFinished) onFinished();
  DispatchEvent(CardRewardsCollectedComplete{int32_t(event.CardId), int32_t(event.Level), *this});
  GetObject().SetActive(false);
  if (--_queued == 0) GetObject().Destroy();
}

void ScreenRewardsCollectedCard::Close() {
  // Only starts the ending: the animation calls OnFinished, which sets the flag that Celebrate
  // waits for, and Celebrate then hides or destroys the object.
  DispatchEvent(SequenceEnded{});
  _animator->Trigger("Close");
}
