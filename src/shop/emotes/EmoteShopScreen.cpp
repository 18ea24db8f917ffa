#include "shop/emotes/EmoteShopScreen.h"

#include "core/AfterEvents.h"
#include "core/ListenToAny.h"
#include "core/scenes/ScreenManager.h"
#include "data/currency/CurrencyService.h"
#include "data/emotes/EmoteService.h"
#include "data/player/PlayerInfoService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/reflect/Register.h"
#include "shop/ShopSubjectData.h"
#include "shop/emotes/EmoteInspectorScreen.h"
#include "ui/binding/DataSubject.h"

REGISTER_COMPONENT(EmoteShopItemView);
REGISTER_COMPONENT(EmoteShopScreen);

void EmoteShopItemView::Created() {
  Listen(&EmoteShopItemView::OnBalance);
  ListenToAny<EmotesReceived>(*this, &EmoteShopItemView::Publish);
}

void EmoteShopItemView::Initialize(std::shared_ptr<const EmoteShopProduct> offer) {
  _emoteShopProduct = std::move(offer);
  Publish();
}

void EmoteShopItemView::OnBalance(const PlayerBalanceUpdated& event) {
  if (_emoteShopProduct && event.Currency == _emoteShopProduct->Currency) Publish();
}

void EmoteShopItemView::Publish() {
  if (!_emoteShopProduct) return;
  DataSubjectExtensions::ParseEmoteShopProduct(*_dataSubject, *_emoteShopProduct, *this);
}

void EmoteShopItemView::OnClick() {
  GetService<ScreenManager>()->Get<EmoteInspectorScreen>(
      [offer = _emoteShopProduct](EmoteInspectorScreen& screen) { screen.Initialize(offer); });
}

void EmoteShopScreen::Enabled() {
  ListenToAny<LocalPlayerInfoUpdated, EmoteShopInventoryUpdated>(*this,
                                                                 &EmoteShopScreen::UpdateInventory);
  UpdateInventory();
}

void EmoteShopScreen::UpdateInventory() {
  if (!_filling.Running()) _filling = Run(Fill());
}

Task EmoteShopScreen::Fill() {
  co_await AfterEvents();
  const auto* shop = GetService<ShopDatabaseService>();
  co_await Until([shop] { return shop->IsLoaded(); });
  const auto& offers = shop->InventoryEmoteShop()->Emotes;
  SpawnEach(_shopItemTemplate, _layoutRoot, offers, &EmoteShopItemView::Initialize);
  _noEmotes->SetActive(offers.empty());
}
