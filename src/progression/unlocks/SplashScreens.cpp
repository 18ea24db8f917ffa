/*
 * Shows the unlocked-card screen for a bought card, as a queued sequence tagged CardRewards, and
 * waits for the card database before it looks the card up.
 */
#include "progression/unlocks/SplashScreens.h"

#include "cards/rewards/WidgetItemUnlocked.h"
#include "core/scenes/ScreenManager.h"
#include "core/scenes/SequenceManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/rewards/Celebrate.h"

void SplashScreens::Initialize() {
  Listen(&SplashScreens::OnCardPurchased);
}

void SplashScreens::OnCardPurchased(const CardPurchased& event) {
  if (!event.ShowCardActivation) return;
  Celebrate(*this, [this, card = event.CardId] {
    GetService<SequenceManager>()->EnqueueSequence(CardActivation(card), SequenceTag::CardRewards);
  });
}

Task SplashScreens::CardActivation(uint32_t cardId) {
  const auto* cards = GetService<CardDatabaseService>();
  co_await Until([cards] { return cards->IsLoaded(); });
  // An id without a record ends the routine with no screen shown.
  if (!cards->TryGetRecord(cardId)) co_return;

  // The closure holds its own copy of the record.
  const auto play = [card = *cards->TryGetRecord(cardId)](WidgetItemUnlocked& presenter) {
    presenter.PlayCardUnlockedSequence(card);
  };
  co_await GetService<ScreenManager>()->Show<WidgetItemUnlocked>(play);
}
