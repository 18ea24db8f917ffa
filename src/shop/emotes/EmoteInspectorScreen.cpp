#include "shop/emotes/EmoteInspectorScreen.h"

#include "cards/rewards/EmoteUnlockView.h"
#include "core/GameEventDispatcher.h"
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
  Listen(&EmoteInspectorScreen::OnBalance);
  Follow<EmoteService, ShopDatabaseService>(*this, &EmoteInspectorScreen::CloseWhenOver);
}

void EmoteInspectorScreen::CloseWhenOver() {
  if (!_shopProduct || _screen->IsClosing()) return;
  const Emote* emote = FindEmote();
  const bool isOwned = emote && emote->Owned;
  if (isOwned || !GetService<ShopDatabaseService>()->IsOffered(*_shopProduct)) OnClickClose();
}

void EmoteInspectorScreen::Initialize(std::shared_ptr<const EmoteShopProduct> offer) {
  _shopProduct = std::move(offer);
  const Emote* emote = FindEmote();
  if (!emote) return;
  _emoteUnlockView->Initialize(*emote);
  UpdateButtonText();
  if (GetObject().IsActive()) return;
  GetObject().SetActive(true);
  _screen->Open({}, "Shop/Purchase Friend Screen Open");
}

const Emote* EmoteInspectorScreen::FindEmote() const {
  const auto& emotes = GetService<EmoteService>()->Emotes();
  const auto found = emotes.find(uint32_t(_shopProduct->EmoteId));
  return found == emotes.end() ? nullptr : &found->second;
}

void EmoteInspectorScreen::OnBalance(const PlayerBalanceUpdated& event) {
  if (_shopProduct && event.Currency == _shopProduct->Currency) UpdateButtonText();
}

void EmoteInspectorScreen::UpdateButtonText() {
  _price->SetCost(_shopProduct->Cost, _shopProduct->Currency);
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
        if (reply.IsDone()) Leave();
      });
}

void EmoteInspectorScreen::OnClickClose() {
  // Who left now would never see what he has bought.
  if (!_buttons->IsBusy()) Leave();
}

void EmoteInspectorScreen::Leave() {
  _screen->Close([this] { GetObject().Destroy(); });
}
