/*
 * Spreads the cosmetic offers over shelves and keeps their tiles from one update to the next.
 * Becoming enabled or an inventory event starts ShowInventory, which waits for the inventory and
 * the cosmetic database before it calls UpdateUI. That finds or spawns a tile for each offer,
 * sorts the tiles by words in their positions, recycles the unused ones and fits the row of skins
 * to the width. A tap goes to Open, which picks between the skin selection and the offer's own
 * pop-up.
 */
#include "shop/skins/CosmeticsPacksShopScreen.h"

#include "cards/skins/SkinScreens.h"
#include "core/AfterEvents.h"
#include "core/ListenToAny.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/Letters.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "shop/skins/CosmeticOfferPayloads.h"
#include "shop/skins/CosmeticShopItemView.h"
#include "ui/kit/scrolling/ScrollRectUtilities.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(CosmeticsPacksShopScreen);

namespace {
// The tile must hold an offer. ShowOnTile gives it one right after spawning, before any other
// search can reach it.
const std::string& PositionOf(const CosmeticShopItemView& tile) {
  return tile.ShopProduct()->ShopSlot.Position;
}

void PutOnShelf(std::vector<CosmeticShopItemView*>& tiles, Rect& shelf) {
  // Position goes first and cost breaks ties, while full ties keep the order of the offers.
  // Positions compare as text, so "skin_10" comes before "skin_2".
  std::ranges::stable_sort(tiles, {}, [](const CosmeticShopItemView* tile) {
    return std::pair(PositionOf(*tile), tile->ShopProduct()->Cost);
  });
  for (CosmeticShopItemView* tile : tiles) {
    tile->GetObject().SetParent(&shelf.GetObject());
    tile->GetObject().SetSiblingIndex(-1);
  }
  shelf.GetObject().SetActive(!tiles.empty());
}
}  // namespace

void CosmeticsPacksShopScreen::Created() {
  _shelves->SetActive(false);
  _loadingSpinner->SetActive(true);
  ListenToAny<CosmeticShopInventoryUpdated>(
      *this, &CosmeticsPacksShopScreen::OnCosmeticShopInventoryUpdated);
  Listen(&CosmeticsPacksShopScreen::OnFocusSkin);
}

void CosmeticsPacksShopScreen::OnCosmeticShopInventoryUpdated() {
  // An event missed while inactive is made up for by Enabled, which calls this again.
  if (!IsActiveAndEnabled()) return;
  // One task is enough: it reads the inventory when its wait ends, so an update that arrives
  // during the wait is included.
  if (!_showing.Running()) _showing = Run(ShowInventory());
}

void CosmeticsPacksShopScreen::Enabled() {
  OnCosmeticShopInventoryUpdated();
}

Task CosmeticsPacksShopScreen::ShowInventory() {
  co_await AfterEvents();
  // A reference, so that the condition below sees the inventory once the service has it; a copy
  // would stay as it is now.
  const auto& inventory = GetService<ShopDatabaseService>()->InventoryCardCosmetics();
  const auto* cosmetics = GetService<CosmeticDatabaseService>();
  co_await Until([&] { return inventory && cosmetics->IsLoaded(); });
  UpdateUI(inventory->GetShopProducts());
}

void CosmeticsPacksShopScreen::UpdateUI(const Offers<CardCosmeticProduct>& offers) {
  _shelves->SetActive(true);
  _loadingSpinner->SetActive(false);

  Tiles all, banners, featured, skins;
  for (const auto& offer : offers) {
    // The tiles handed out so far go along, so two offers with the same position get two tiles.
    CosmeticShopItemView* tile = all.emplace_back(&ShowOnTile(offer, all));
    const auto isAt = [position = InLowerCase(offer->ShopSlot.Position)](const char* word) {
      return position.find(word) != std::string::npos;
    };
    // The order decides when several words match: "featured_skin" goes with the featured, not with
    // the skins. An offer that matches none counts as a pack.
    if (isAt("banner")) {
      banners.push_back(tile);
    } else if (isAt("freebie") || isAt("featured")) {
      featured.push_back(tile);
    } else if (isAt("skin")) {
      skins.push_back(tile);
    }
  }
  // Has to wait until all offers are placed, since only then is it known which tiles are left
  // over.
  RecycleWidgetsWhere<CosmeticShopItemView>(
      [&all](CosmeticShopItemView& tile) { return std::ranges::count(all, &tile) == 0; });

  PutOnShelf(banners, *_bannerInventoryRoot);
  PutOnShelf(featured, *_freebieRoot);
  PutOnShelf(skins, *_buyNowRoot);
  _featuredSection->SetActive(!banners.empty() || !featured.empty());
  _skinsSection->SetActive(!skins.empty());
  // Packs are what the three shelves leave: nine offers with two banners, one featured and four
  // skins leave two, so the section shows.
  _packsSection->SetActive(all.size() > banners.size() + featured.size() + skins.size());
  if (skins.empty()) return LogInfo("turning off daily skins section");
  // A tablet has more room than the shelves take.
  const float room = UiRoot::Of(GetObject())->Outermost().GetRect().Width() - _rowMargin;
  LayoutRow(*_buyNowRoot, skins, std::min(room, GetRect().Width() + _skinGap));
}

CosmeticShopItemView& CosmeticsPacksShopScreen::ShowOnTile(
    const std::shared_ptr<const CardCosmeticProduct>& offer, const Tiles& taken) {
  auto* tile = GetWidgetWhere(_shopItemTemplate, [&](CosmeticShopItemView& each) {
    return PositionOf(each) == offer->ShopSlot.Position && std::ranges::count(taken, &each) == 0;
  });
  if (!tile) tile = &Spawn(_shopItemTemplate, _packsRoot);
  tile->GetObject().SetName(offer->ShopSlot.Position);
  tile->UpdateUI(offer);

  Button& button = *tile->Get<Button>();
  // A reused tile still has the handler for its former offer; without this a tap would open both.
  button.clicked.Remove(*this);
  button.clicked.Add(this, [this, offer] { Open(offer); });
  // A skin that can't be bought may be the player's: then it leads to where he puts it on.
  const std::string& type = offer->DisplayData.DisplayType;
  // Must follow UpdateUI, whose Reset makes the button interactable again. A skin with a record
  // isn't touched here and keeps what UpdateUI decided.
  if (type == ShopDisplayType::Featured) {
    button.SetInteractable(true);
  } else if (type != ShopDisplayType::Skin || offer->Id == 0) {
    button.SetInteractable(offer->IsAvailableForPurchase);
  }
  return *tile;
}

bool CosmeticsPacksShopScreen::LayoutRow(Rect& row, const Tiles& tiles, float width) {
  auto* grid = row.Get<Grid>();
  if (!grid || tiles.empty()) return false;
  // Remembered before the first SetCellSize, because a later call would find the wide size in the
  // grid and take it for the narrow one.
  if (!_narrowSkinWidth) _narrowSkinWidth = grid->CellSize().x;
  const auto count = float(tiles.size());
  const bool fits = width >= _skinWidth * count + _skinGap * (count - 1);
  const float cell = fits ? _skinWidth : *_narrowSkinWidth;
  // The rest is split into as many parts as there are cells, one more than the gaps between them,
  // which is why the caller adds a gap to the width. Five skins in 740 just fit, as 5 * 140 + 4 *
  // 10 is 740, and get (740 - 700) / 5 = 8 between them.
  const float spacing = (width - cell * count) / count;
  grid->SetCellSize({cell, grid->CellSize().y});
  grid->SetSpacing({spacing, grid->Spacing().y});
  for (const CosmeticShopItemView* tile : tiles) {
    if (!tile->ClassBacking()) continue;
    Rect& backing = tile->ClassBacking()->GetRect();
    // Reaches half a gap to the left: with a spacing of 8 the backing starts at -4.
    backing.SetOffsets({-spacing / 2, backing.OffsetMin().y}, backing.OffsetMax());
  }
  return true;
}

void CosmeticsPacksShopScreen::Open(const std::shared_ptr<const CardCosmeticProduct>& offer) {
  if (offer->Id == 0) return LogWarning("Product record is null.");
  const std::optional<int32_t> id = offer->GetCosmeticId();
  const bool isSkin = offer->DisplayData.DisplayType == ShopDisplayType::Skin;
  // A single skin without an id has nothing to open. A featured offer without one still gets its
  // pop-up.
  if (isSkin && !id) return;

  auto* screens = GetService<ScreenManager>();
  if (id && (isSkin || offer->DisplayData.DisplayType == ShopDisplayType::Featured)) {
    const CosmeticPlayerInfo skin = GetService<CosmeticDatabaseService>()->GetCosmeticById(*id);
    if (skin.IsUnlocked) {
      return screens->Get<ISkinSelection>(
          [card = GetService<CardDatabaseService>()->GetRecord(skin.Record.CardId)](
              ISkinSelection& screen) { screen.Initialize(card, -1); });
    }
  }
  screens->Get<CosmeticPackPayload>(
      [offer](CosmeticPackPayload& payload) { payload.Initialize(offer); });
}

void CosmeticsPacksShopScreen::OnFocusSkin(const CosmeticShopFocusCommand& command) {
  const auto offer = GetService<ShopDatabaseService>()->FindOffer(command.CosmeticId);
  if (!offer || offer->Id == 0) return;
  // Matched by Uuid, and without a tile or a scroll view above nothing moves.
  const auto* tile = GetWidgetWhere(_shopItemTemplate, [&](CosmeticShopItemView& each) {
    return each.ShopProduct()->Uuid == offer->Uuid;
  });
  auto* page = FindAbove<ScrollView>();
  if (tile && page) ScrollRectUtilities::SnapTo(*page, tile->GetRect(), true);
}

void CosmeticsPacksShopScreen::OnClickInfoButton() {
  Explain(*this, "FtueShopCosmeticInfo", true);
}
