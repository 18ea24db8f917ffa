/*
 * Fills a confirmation screen from two elements that its opener has put on the subject, and keeps
 * the offer up to date while it is open. A change in the shop or in the player's cards leads to
 * `ShowOffer`, which either publishes the latest offer or closes the screen. A levelled card or a
 * bought level closes it as well.
 */
#include "shop/cards/CardLevelUpConfirmationShop.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardSubjectData.h"
#include "cards/card/CardTouchController.h"
#include "core/ListenToAny.h"
#include "data/cards/CardDatabaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/reflect/Register.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(CardLevelUpConfirmationShop);

void CloseConfirmation(OverlayScreen& overlay, Object& screen) {
  // The close below waits until the opening has ended, so taps are blocked until then.
  if (overlay.IsOpening()) overlay.SetInteractable(false);
  overlay.OnceOpen([&overlay, &screen] { overlay.Close([&screen] { screen.Destroy(); }); });
}

void CardLevelUpConfirmationShop::Created() {
  // Registered before the early return, so the screen closes on these events even without card
  // data.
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
  Follow<ShopDatabaseService, CardDatabaseService>(*this, &CardLevelUpConfirmationShop::ShowOffer);
}

void CardLevelUpConfirmationShop::Started() {
  ShowOffer();  // it may have changed while this was loading
}

void CardLevelUpConfirmationShop::ShowOffer() {
  DataSubject& subject = *Get<DataSubject>();
  const auto element = subject.Get<ShopProductDataElement>();
  if (!element) return;
  const CardShopProduct& seen = *element->Product();
  const auto* cards = GetService<CardDatabaseService>();
  // At or above the offered level there is nothing left to sell: a card at level 5 closes an offer
  // of level 5, one at level 4 keeps it.
  const bool isReached = cards->GetPlayerCardData(uint32_t(seen.CardId)).Level >= seen.LevelOffer;
  const auto offer = GetService<ShopDatabaseService>()->Latest(seen);
  if (isReached || !offer) return Close();
  // Just the product is replaced. The purchase parameters carry over with their state, so a
  // payment under way still shows as waiting.
  subject.Set(ShopProductDataElement(offer, element->PurchaseParams()));
}

void CardLevelUpConfirmationShop::Close() {
  CloseConfirmation(*_screen, GetObject());
}

void CardLevelUpConfirmationShop::OnClickClose() {
  if (!Find<BusyGroup>()->IsBusy()) Close();
}
