/*
 * Shows one emote that is for sale, sells it and closes itself once there is nothing left to sell.
 * `Initialize` must come first, as it sets the offer that the other methods work on. After that,
 * changes of the balance, the emotes or the shop lead to `ShowOffer`, which refreshes the price or
 * leaves. `OnClickPurchase` checks the balance, sends the purchase and splits the reply between
 * the shop, which outlives the screen, and the screen itself.
 */
#include "shop/emotes/EmoteInspectorScreen.h"

#include "cards/rewards/EmoteUnlockView.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/currency/CurrencyService.h"
#include "data/emotes/EmoteService.h"
#include "data/shop/PurchaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "shop/currency/Prices.h"
#include "shop/currency/SingleCurrencyCounters.h"
#include "shop/emotes/EmoteUnlockedScreen.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(EmoteInspectorScreen);

void EmoteInspectorScreen::Enabled() {
  ListenToAny<PlayerBalanceUpdated>(*this, &EmoteInspectorScreen::ShowOffer);
  Follow<EmoteService, ShopDatabaseService>(*this, &EmoteInspectorScreen::ShowOffer);
}

// The offer must not be null, since `FindEmote` reads its emote. If the emote isn't known, the
// screen doesn't open.
void EmoteInspectorScreen::Initialize(std::shared_ptr<const EmoteShopProduct> offer) {
  _shopProduct = std::move(offer);
  const Emote* emote = FindEmote();
  if (!emote) return;
  _emoteUnlockView->Initialize(*emote);
  // On a screen that is already open, only the emote and the offer are exchanged, without opening
  // it again.
  if (!GetObject().IsActive()) {
    GetObject().SetActive(true);
    _screen->Open({}, "Shop/Purchase Friend Screen Open");
  }
  ShowOffer();
}

void EmoteInspectorScreen::ShowOffer() {
  if (!_shopProduct) return;
  const Emote* emote = FindEmote();
  const auto offer = GetService<ShopDatabaseService>()->Latest(*_shopProduct);
  // `Initialize` comes here right after it has started to open the screen, so leaving waits until
  // that is done.
  if (!offer || (emote && emote->Owned)) return _screen->OnceOpen([this] { Leave(); });
  // The purchase uses this same record, so the player pays the price that he was last shown.
  _shopProduct = offer;
  _price->SetCost(offer->Cost, offer->Currency);
}

const Emote* EmoteInspectorScreen::FindEmote() const {
  const auto& emotes = GetService<EmoteService>()->Emotes();
  const auto found = emotes.find(uint32_t(_shopProduct->EmoteId));
  return found == emotes.end() ? nullptr : &found->second;
}

void EmoteInspectorScreen::OnClickPurchase() {
  if (!_shopProduct || _screen->IsClosing()) return;
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Buy Cosmetic Click");
  const EmoteShopProduct& offer = *_shopProduct;
  if (offer.Id == 0) return LogWarning("Product record is null.");
  auto* purchases = GetService<PurchaseService>();
  if (!purchases->CanAffordPurchase(offer.Currency, offer.Cost)) {
    return purchases->ShowDefaultNotEnoughPopUp(offer.Currency, int32_t(offer.Cost));
  }
  auto* shop = GetService<ShopDatabaseService>();
  // A match may call the player away from here: then the shop still hears of it.
  _buttons->While(shop->PurchaseEmote(offer))
      .ThenOnce(*shop,
                [shop, offer](const auto& reply) {
                  if (!reply.IsDone()) return;
                  ReportShopPurchase(*shop, offer, offer.EmoteId);
                  EmoteUnlockedScreen::Show(*shop, uint32_t(offer.EmoteId));
                })
      .Then(*this, [this](const auto& reply) {
        // After a failed purchase the screen stays, and the player may try again.
        if (reply.IsDone()) Leave();
      });
}

void EmoteInspectorScreen::OnClickClose() {
  // A player who left now would never see what he has bought.
  if (!_buttons->IsBusy()) Leave();
}

void EmoteInspectorScreen::Leave() {
  // The object is destroyed only when closing has ended. Until then the test in `OnClickPurchase`
  // turns further clicks away.
  _screen->Close([this] { GetObject().Destroy(); });
}
