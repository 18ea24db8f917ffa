/*
 * Drives reward, mission and price widgets with sample values, and starts celebrations that
 * otherwise follow a purchase, a match or an unlock. The three small components pass their fields
 * on to the widgets beside or below them when they start. GalleryCelebrations has a method for
 * each presentation: some go through a service or a screen, others play on widgets of the page
 * itself. The two tasks at the end share _night as a backdrop, switching it on before their tile
 * is made and off after it is destroyed.
 */
#include "devtools/GalleryRewards.h"

#include "cards/missions/MissionWidgets.h"
#include "cards/rewards/RewardWidget.h"
#include "cards/rewards/WidgetItemUnlocked.h"
#include "cards/skins/CosmeticRevealWidget.h"
#include "cards/skins/WidgetCosmetic.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/rewards/RewardService.h"
#include "data/shop/PurchaseService.h"
#include "engine/reflect/Register.h"
#include "match/ending/WidgetRating.h"
#include "progression/rewards/RevealWidgets.h"
#include "progression/rewards/RewardRevealScreen.h"
#include "protocol/match/GameOver.h"
#include "protocol/shop/EmoteCommands.h"
#include "shop/currency/NotEnoughCurrencyPayload.h"
#include "shop/currency/Prices.h"
#include "shop/currency/SingleCurrencyCounters.h"
#include "shop/currency/WidgetCurrency.h"
#include "ui/binding/DataSubject.h"
#include "ui/screens/ToastScreen.h"

REGISTER_COMPONENT(ExampleReward);
REGISTER_COMPONENT(ExampleMission);
REGISTER_COMPONENT(ExamplePrice);
REGISTER_COMPONENT(GalleryCelebrations);

void ExampleReward::Started() {
  Get<RewardWidget>()->Initialize(_reward, _entry);
}

void ExampleMission::Started() {
  Get<MissionWidget>()->ParseData(_mission, _showGroup);
}

void ExamplePrice::Started() {
  Get<DataSubject>()->Set(ProductPriceDataElement(_price));
  // The price reaches bound widgets through the subject, but the cost buttons are told directly,
  // each one below this object.
  for (PurchaseCostText* button : GetObject().FindAll<PurchaseCostText>()) {
    button->SetCost(uint32_t(_price.Cost()), _price.CurrencyType);
  }
}

void GalleryCelebrations::LackJuice() {
  GetService<ScreenManager>()->Get<NotEnoughCurrencyPayload>([](auto& screen) {
    screen.Initialize({Currency::Tavo, 350});
    screen.Open();
  });
}

void GalleryCelebrations::LackBytes() {
  // A lack of bytes concerns one card, so the player's data for it is read first and its id and
  // present bytes go along with the amount.
  const PlayerCardData card =
      GetService<CardDatabaseService>()->GetPlayerCardData(uint32_t(_cardId));
  GetService<ScreenManager>()->Get<NotEnoughCurrencyPayload>([card](auto& screen) {
    screen.Initialize({Currency::CardByte, 33, PurchaseCurrencyInfo{card.CardId, card.Bytes}});
    screen.Open();
  });
}

void GalleryCelebrations::LackTokens() {
  GetService<PurchaseService>()->ShowDefaultNotEnoughPopUp(Currency::Token, 100);
}

void GalleryCelebrations::Collect() {
  GetService<RewardService>()->ShowRewardAnimation(_rewards);
}

void GalleryCelebrations::Reveal() {
  GetService<ScreenManager>()->Get<VendingMachineRewardRevealScreen>(
      [prizes = _prizes, cards = GetService<CardDatabaseService>()->PlayerCards()](auto& screen) {
        // The reveal gets the player's cards as they were when Reveal was called, captured
        // together with the prizes.
        screen.Initialize(prizes, cards);
        screen.StartSequence();
      });
}

void GalleryCelebrations::Toast() {
  GetService<ScreenManager>()->Get<ToastScreen>([](ToastScreen& screen) {
    // Invented balances before and after a match: juice rises by 120, from 8250 to 8370,
    // activations by 5, from 7 to 12, and the rating below by 24, from 1264 to 1288.
    PlayerGameResult result{.TavoBalancePrev = 8250,
                            .TavoBalanceCurr = 8370,
                            .ActivationBalanceCurr = 12,
                            .ActivationBalancePrev = 7};
    result.StatsPrev.Rating = 1264;
    result.StatsCurr.Rating = 1288;
    auto* juice = screen.Find<WidgetTavos>();
    auto* tavium = screen.Find<WidgetCurrency>();
    auto* rating = screen.Find<WidgetRating>();
    ToastScreen::ToastsCommand toasts;
    // The result is captured by value because it is local to this callback, and a toast may be set
    // up after it has returned.
    toasts.Add(juice, [juice, result] { juice->InitializeFromGameResult(result); });
    toasts.Add(tavium, [tavium, result] { tavium->InitializeFromGameResult(result); });
    toasts.Add(rating, [rating, result] { rating->Initialize(result); });
    screen.ShowToasts(std::move(toasts));
  });
}

void GalleryCelebrations::UnlockCard() {
  _itemUnlocked->PlayCardUnlockedSequence(GetService<CardDatabaseService>()->GetRecord(_cardId));
}

void GalleryCelebrations::UnlockSkin() {
  CosmeticPlayerInfo skin = GetService<CosmeticDatabaseService>()->GetCosmeticById(_skinId);
  // Changes only the local copy, so the skin appears unlocked here without becoming so in the
  // database.
  skin.IsUnlocked = true;
  _skin->NetworkInjectData(skin, true, true);
  // The page's own skin widget is lent to the sequence, and the callback hides it again.
  _itemUnlocked->PlayCosmeticUnlockedSequence(*_skin,
                                              [this] { _skin->GetObject().SetActive(false); });
}

void GalleryCelebrations::UnlockEmote() {
  _itemUnlocked->PlayEmoteUnlockedSequence(
      {.Name = "Was that me?", .AssetKey = "Emotes[Jack_WasThatMe]"});
}

void GalleryCelebrations::RevealSkin(bool isNew) {
  Run(ShowSkin(isNew));
}

Task GalleryCelebrations::ShowSkin(bool isNew) {
  _night->SetActive(true);
  const Ref<CosmeticRevealWidget> tile = Instantiate(_skinReveal, _night);
  tile->Initialize(GetService<CosmeticDatabaseService>()->GetCosmeticById(_skinId));
  tile->Reveal(isNew);
  // The condition asks the tile anew whenever it is checked, so one object serves two waits: first
  // for the reveal to end, then for the exit.
  const Until hasEnded([tile] { return !tile->IsAnimating(); });
  co_await hasEnded;
  // Only a skin that isn't new brings credits, and they are added once the reveal has come to
  // rest.
  if (!isNew) tile->AddCredits(1500);
  co_await Pause(2.5);
  tile->Exit();
  co_await hasEnded;
  // Destroyed only after the exit has ended, since the wait above still reads the tile.
  tile->GetObject().Destroy();
  _night->SetActive(false);
}

Task GalleryCelebrations::ShowWildBytes() {
  _night->SetActive(true);
  const Ref<WildByteRevealWidget> tile = Instantiate(_wildByteReveal, _night);
  tile->Initialize(uint32_t(_cardId), 12);
  tile->OnMoveToSummary();
  co_await Pause(0.5);
  // This reveal can be awaited itself, so no condition on the animation is needed; the tile then
  // stays for 2.5 seconds and goes without an exit.
  co_await tile->Reveal();
  co_await Pause(2.5);
  tile->GetObject().Destroy();
  _night->SetActive(false);
}
