/*
 * Fills the shop's shelf with emotes and opens the inspector for the one that is tapped. News from
 * the shop or from the emote catalogue leads to UpdateInventory, which starts a Fill unless one is
 * still running. Fill waits until both services have their data, drops the offers whose emote
 * isn't known, and spawns an item for each that is left.
 */
#include "shop/emotes/EmoteShopScreen.h"

#include "core/AfterEvents.h"
#include "core/scenes/ScreenManager.h"
#include "data/emotes/EmoteService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/reflect/Register.h"
#include "shop/ShopSubjectData.h"
#include "shop/emotes/EmoteInspectorScreen.h"
#include "ui/binding/DataSubject.h"

REGISTER_COMPONENT(EmoteShopItemView);
REGISTER_COMPONENT(EmoteShopScreen);

void EmoteShopItemView::Initialize(std::shared_ptr<const EmoteShopProduct> offer) {
  _emoteShopProduct = std::move(offer);
  DataSubjectExtensions::ParseEmoteShopProduct(
      *_dataSubject, *_emoteShopProduct,
      GetService<EmoteService>()->Emotes().at(uint32_t(_emoteShopProduct->EmoteId)));
}

void EmoteShopItemView::OnClick() {
  GetService<ScreenManager>()->Get<EmoteInspectorScreen>(
      [offer = _emoteShopProduct](EmoteInspectorScreen& screen) { screen.Initialize(offer); });
}

void EmoteShopScreen::Enabled() {
  Follow<ShopDatabaseService, EmoteService>(*this, &EmoteShopScreen::UpdateInventory);
  UpdateInventory();
}

void EmoteShopScreen::UpdateInventory() {
  if (!_filling.Running()) _filling = Run(Fill());
}

Task EmoteShopScreen::Fill() {
  co_await AfterEvents();
  const auto& inventory = GetService<ShopDatabaseService>()->InventoryEmoteShop();
  const auto* emotes = GetService<EmoteService>();
  co_await Until([&] { return inventory && emotes->IsLoaded(); });
  auto offers = inventory->Emotes;
  // EmoteShopItemView::Initialize looks its emote up with at(), which fails for an unknown id, so
  // such offers have to go before the items are spawned.
  std::erase_if(offers, [emotes](const auto& offer) {
    return !emotes->Emotes().contains(uint32_t(offer->EmoteId));
  });
  SpawnEach(_shopItemTemplate, _layoutRoot, offers, &EmoteShopProduct::EmoteId,
            &EmoteShopItemView::Initialize);
  _noEmotes->SetActive(offers.empty());
}
