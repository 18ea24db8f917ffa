#include "progression/unlocks/SplashScreens.h"

#include "cards/rewards/WidgetItemUnlocked.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"

void SplashScreens::Initialize() {
  Listen(&SplashScreens::OnCardPurchased);
}

void SplashScreens::OnCardPurchased(const CardPurchased& event) {
  if (event.ShowCardActivation) ShowCardActivation(event.CardId);
}

Task SplashScreens::CardActivation(uint32_t cardId) {
  const auto* cards = GetService<CardDatabaseService>();
  co_await Until([cards] { return cards->IsLoaded(); });
  if (!cards->TryGetRecord(cardId)) co_return;

  // Empty while the presenter is on its way.
  const auto sequence = std::make_shared<std::optional<TaskHandle>>();
  const auto play = [sequence, card = *cards->TryGetRecord(cardId)](WidgetItemUnlocked& presenter) {
    *sequence = presenter.PlayCardUnlockedSequence(card);
  };
  const ScreenOptions options{.OnFailed = [sequence] { sequence->emplace(); }};
  GetService<ScreenManager>()->Get<WidgetItemUnlocked>(play, options);
  co_await Until([&] { return *sequence && !(*sequence)->Running(); });
}
