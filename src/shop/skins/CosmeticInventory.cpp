/*
 * Fills a screen with one tile for each skin that the filter lets through, and heads it with the
 * set's name and how many of its skins the player owns. Opening activates the object; starting
 * follows the skin database and draws once by itself. A tap looks up the skin and its offer afresh
 * by id and hands both to the inspector. The filter has to be set before the first drawing, since
 * setting it doesn't redraw anything.
 */
#include "shop/skins/CosmeticInventory.h"

#include "cards/skins/CardCosmeticDataSubject.h"
#include "cards/skins/SkinScreens.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(CosmeticInventory);

void CosmeticInventory::Open() {
  if (GetObject().IsActive()) return;
  GetObject().SetActive(true);
  _screen->Open();
}

void CosmeticInventory::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}

void CosmeticInventory::Started() {
  Follow<CosmeticDatabaseService>(*this, &CosmeticInventory::ShowSkins);
  ShowSkins();
}

void CosmeticInventory::ShowSkins() {
  const auto* cosmetics = GetService<CosmeticDatabaseService>();
  const auto* cards = GetService<CardDatabaseService>();
  auto skins = _filter.PassThrough(cosmetics->GetAllCosmetics(), FilterMode::All, true, *cosmetics);
  // False sorts before true, so unlocked skins lead; then class, then card name decide. Thus
  // (false, 3, "B") stands before (true, 1, "A"). Skins of the same card keep the order in which
  // the filter gave them.
  std::ranges::stable_sort(skins, {}, [cards](const CosmeticPlayerInfo& skin) {
    const CardDbRecord& card = cards->GetRecord(skin.Record.CardId);
    return std::tuple(!skin.IsUnlocked,
                      CardGroupingControl::DesignedCardClassFunction(int32_t(card.card_class)),
                      std::string_view(card.name));
  });
  const auto idOf = [](const CosmeticPlayerInfo& skin) { return skin.Record.CosmeticId; };
  SpawnEach(_cosmeticTemplate, _container, skins, idOf,
            [&](CardCosmeticDataSubject& tile, const CosmeticPlayerInfo& skin) {
              tile.ParseData(skin);
              Event<>& clicked = tile.Get<Button>()->clicked;
              // This runs again on each drawing, and a tile may still carry the handler of the
              // last one. Without the removal a tap would call Inspect twice.
              clicked.Remove(*this);
              clicked.Add(this, [this, id = idOf(skin)] { Inspect(id); });
            });
  ShowHeader();
}

void CosmeticInventory::ShowHeader() {
  const std::vector<FilterValue>* sets = _filter.TryGetStageValues(FilterType::Set);
  if (!sets || sets->empty()) {
    _header->SetText("Skins");
    return _count->SetText("");
  }
  // Only the first set of the filter gives the title and the counts, even if the filter names
  // several.
  const auto setId = sets->front().As<int32_t>();
  const CardCosmeticDatabase& cosmetics = GetService<CosmeticDatabaseService>()->Cosmetics();
  const CosmeticSet set = cosmetics.GetSet(setId);
  const auto owned = std::ranges::count(cosmetics.GetOwnedCosmetics(), setId,
                                        [](const auto& skin) { return skin.Record.SetId; });
  _header->Say("{0} Set", {Texts::Say(set.Name)});
  _count->SetText(fmt::format("({}/{})", owned, set.TotalCount));
}

void CosmeticInventory::Inspect(int32_t cosmeticId) {
  GetService<ScreenManager>()->Get<ISkinInspector>(
      [skin = GetService<CosmeticDatabaseService>()->GetCosmeticById(cosmeticId),
       offer = GetService<ShopDatabaseService>()->FindOffer(cosmeticId)](
          ISkinInspector& inspector) { inspector.Initialize(skin, offer, false, false, true); });
}
