/*
 * Shows a card's skins in a row of tiles, either for the global choice or for one deck, and puts
 * on the tapped skin or tells how to get it. UpdateState rebuilds _cosmeticInfos, and the scroll
 * view then fills its cells by index into that list, so tiles, separators and taps all rely on its
 * order. What is worn is read from the card preview above the row, and ShowAnew writes to that
 * preview when the cosmetic database changes.
 */
#include "collection/skins/CardCosmeticInventory.h"

#include "cards/skins/CardCosmeticDataSubject.h"
#include "cards/skins/WidgetCosmetic.h"
#include "collection/decks/DeckEditingEvents.h"
#include "collection/skins/CardCosmeticInspectorScreen.h"
#include "core/GameEventDispatcher.h"
#include "core/ShowPopup.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Control.h"
#include "shop/skins/CosmeticOfferPayloads.h"
#include "ui/kit/scrolling/SmartScrollRect.h"
#include "ui/ways/TutorialEvents.h"

REGISTER_COMPONENT(CardCosmeticInventory);

namespace {
CosmeticPlayerInfo OwnLookOf(const CardDbRecord& card) {
  // Without an asset's name a tile shows the card's own picture.
  return {.Record = {.CardId = card.card_template_id, .Name = card.name}, .IsUnlocked = true};
}
}  // namespace

CardDataSubject& CardCosmeticInventory::Preview() const {
  return *FindAbove<CardDataSubject>();
}

bool CardCosmeticInventory::IsGlobalInventory() const {
  const auto isGlobal = Preview().Get<BoolDataElement>("globalInventory");
  // A preview without this element counts as a deck's.
  return isGlobal && isGlobal->Value();
}

void CardCosmeticInventory::ObserverAwake() {
  Follow<CosmeticDatabaseService>(*this, &CardCosmeticInventory::ShowAnew);
}

void CardCosmeticInventory::ShowAnew() {
  if (_shownCard == 0) return;
  // A deck that wears a skin of its own keeps it, and the preview just gets the same card id
  // again. Otherwise the preview takes over the skin that is now worn globally.
  if (!IsGlobalInventory() && !Preview().globalSkinEquipped)
    return Preview().Set(IntDataElement(_shownCard), "CardTemplateID");
  const auto worn =
      GetService<CosmeticDatabaseService>()->GetGloballyEquippedCosmeticForCard(_shownCard);
  Preview().SetCosmeticId(worn.Record.CosmeticId, true);
}

void CardCosmeticInventory::UpdateState() {
  const int32_t cardId = TypedData()->Value();
  const std::vector<int> separators = ListSkins(cardId);
  // Read before Show lays out the row anew, so that the position can be restored below.
  const Vec2 scrolled = _scrollRect->Content()->AnchoredPosition();
  _scrollRect->RepositionAction = [this](int index, Rect& cell) { UpdateSubjectData(index, cell); };
  _scrollRect->Show(int(_cosmeticInfos.size()), [this](Rect& parent) -> Component& {
    return *_cosmeticDataSubjects.emplace_back(Instantiate(_cellTemplate, parent));
  });
  PlaceSeparators(separators);
  // Putting a skin on redraws the row: it stays under the finger.
  if (std::exchange(_shownCard, cardId) == cardId) _scrollRect->JumpTo(scrolled);

  // The exchange clears the request, so it is served once. Scrolling comes first because a skin
  // out of view may have no tile to highlight.
  if (const int32_t focus = std::exchange(_focusCosmetic, -1); focus >= 0) {
    ScrollTo(focus);
    HighlightCosmetic(focus);
  }
}

// Fills _cosmeticInfos and returns the indices that get a separator in front. For a deck and five
// skins, two of them owned: the default is at 0, the card's own look at 1, owned skins at 2 and 3,
// the others at 4 to 6, with separators at 1 and 2 + 2 = 4. The global row has no default tile, so
// its one separator is at 1 + 2 = 3.
std::vector<int> CardCosmeticInventory::ListSkins(int32_t cardId) {
  const auto& database = *GetService<CosmeticDatabaseService>();
  const CardDbRecord& card = GetService<CardDatabaseService>()->GetRecord(cardId);
  std::vector<CosmeticPlayerInfo> skins = database.GetCosmeticsForCard(cardId);
  // Owned skins come first, then higher sort values; equal ones keep the database's order. The
  // separator's place below counts on the owned ones standing together at the front.
  std::ranges::stable_sort(skins, std::greater(), [](const CosmeticPlayerInfo& skin) {
    return std::pair(skin.IsUnlocked,
                     CosmeticDatabaseService::RarityToSortValue(skin.Record.Rarity));
  });
  const int owned = int(std::ranges::count(skins, true, &CosmeticPlayerInfo::IsUnlocked));

  std::vector<int> separators;
  _cosmeticInfos.clear();
  if (!IsGlobalInventory()) {
    CosmeticPlayerInfo worn = database.GetGloballyEquippedCosmeticForCard(cardId);
    if (worn.Record.CosmeticId == 0) worn = OwnLookOf(card);
    worn.Record.Name = "Default Skin";
    _cosmeticInfos.push_back(worn);
    separators.push_back(1);
  }
  if (owned > 0) _cosmeticInfos.push_back(OwnLookOf(card));
  if (owned > 0 && owned < int(skins.size()))
    separators.push_back(int(_cosmeticInfos.size()) + owned);
  _cosmeticInfos.insert(_cosmeticInfos.end(), skins.begin(), skins.end());
  return separators;
}

void CardCosmeticInventory::PlaceSeparators(const std::vector<int>& places) {
  for (const Ref<Object>& separator : std::exchange(_separators, {})) separator->Discard();
  for (const int place : places) {
    // Nothing follows a separator at the end. A deck's card without skins has one tile and a
    // separator at 1, which is dropped here.
    if (place >= int(_cosmeticInfos.size())) continue;
    Rect& line = _separators.emplace_back(Instantiate(_separatorTemplate, *_scrollRect->Content()))
                     ->GetRect();
    // Centres the line in the gap before the cell: with the cell at x 300 and a spacing of 20 it
    // stands at 290.
    line.SetAnchoredPosition({_scrollRect->GetGridPos(place).x - _scrollRect->Spacing().x / 2,
                              line.AnchoredPosition().y});
  }
}

bool CardCosmeticInventory::IsWorn(int index) const {
  const CardDataSubject& preview = Preview();
  // In a deck the global tile and an ordinary one can carry the same skin id, so the id alone
  // would mark both. With the global skin on, only the global tile is worn; with it off, that tile
  // isn't, and the others compare ids.
  if (!IsGlobalInventory() && (preview.globalSkinEquipped || IsGlobalChoice(index)))
    return preview.globalSkinEquipped && IsGlobalChoice(index);
  const int32_t worn = preview.CardDataElement()->CosmeticID();
  return worn == _cosmeticInfos[size_t(index)].Record.CosmeticId;
}

void CardCosmeticInventory::UpdateSubjectData(int index, Rect& cell) {
  auto& tile = *cell.Get<CardCosmeticDataSubject>();
  tile.ParseData(_cosmeticInfos[size_t(index)]);
  tile.SetEquipped(IsWorn(index));
  Event<>& clicked = tile.GetObject().GetOrAdd<Button>().clicked;
  // A cell can be filled again for another index; the old handler would then still act for the
  // former skin.
  clicked.Remove(*this);
  clicked.Add(this, [this, &tile, index] { OnTap(tile, index); });
}

CardCosmeticDataSubject* CardCosmeticInventory::GetWidgetWithCosmeticId(int32_t cosmeticId) const {
  for (const auto& tile : _cosmeticDataSubjects) {
    if (tile->CosmeticID() == cosmeticId) return tile.Get();
  }
  return nullptr;
}

void CardCosmeticInventory::ScrollTo(int32_t cosmeticId) {
  const auto skin = std::ranges::find(_cosmeticInfos, cosmeticId,
                                      [](const auto& each) { return each.Record.CosmeticId; });
  if (skin == _cosmeticInfos.end()) return;
  // By its place, because it may have no tile yet.
  const int index = int(skin - _cosmeticInfos.begin());
  Rect& content = *_scrollRect->Content();
  const float view = _scrollRect->Viewport().Width();
  const float middle = _scrollRect->GetGridPos(index).x + _scrollRect->CellSize().x / 2;
  // Content narrower than the view would give a negative limit, and clamp needs its upper bound
  // not below the lower.
  const float farthest = std::max(content.Width() - view, 0.f);
  // Content moves left to show what lies further right, hence the minus. With the cell's middle at
  // 1000, a view of 600 and content of 2000, the limit is 1400 and x becomes -(1000 - 300) = -700.
  _scrollRect->JumpTo(
      {-std::clamp(middle - view / 2, 0.f, farthest), content.AnchoredPosition().y});
}

void CardCosmeticInventory::HighlightCosmetic(int32_t cosmeticId) {
  const auto* tile = GetWidgetWithCosmeticId(cosmeticId);
  if (auto* effect = tile ? tile->GetObject().Find<CosmeticHighlightFX>() : nullptr)
    effect->StartUnlockFX();
}

void CardCosmeticInventory::OnTap(CardCosmeticDataSubject& tile, int index) {
  // A copy, and the global check is made up front, because dismissing or wearing a skin can change
  // the database and have the list rebuilt.
  const CosmeticPlayerInfo skin = _cosmeticInfos[size_t(index)];
  const bool isGlobalChoice = IsGlobalChoice(index);
  DispatchEvent(TutorialCheckpoint{"CosmeticSelected"});
  tile.Set(BoolDataElement(false), "New");
  GetService<CosmeticDatabaseService>()->DismissUnseenCosmetics({skin.Record.CosmeticId});
  skin.IsUnlocked ? Wear(skin, isGlobalChoice) : TellHowToGet(skin);
}

void CardCosmeticInventory::Wear(const CosmeticPlayerInfo& skin, bool isGlobalChoice) {
  const CardCosmeticDbRecord& record = skin.Record;
  Preview().SetCosmeticId(record.CosmeticId, isGlobalChoice);
  // Three ways to store the choice: the global tile takes the deck's own skin off, the global row
  // writes to the database, and any other tile puts the skin on the deck by event.
  if (isGlobalChoice) {
    DispatchEvent(UnequipDeckCosmetic{record.CardId});
  } else if (IsGlobalInventory()) {
    GetService<CosmeticDatabaseService>()->EquipGlobalCosmetic(record.CardId, record.CosmeticId);
  } else {
    DispatchEvent(EquipDeckCosmetic{{.CosmeticId = record.CosmeticId, .CardId = record.CardId}});
  }
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Cosmetic Equip");
}

void CardCosmeticInventory::TellHowToGet(const CosmeticPlayerInfo& skin) {
  auto& screens = *GetService<ScreenManager>();
  auto& audio = *GetService<AudioManagerService>();
  const auto onOffer = GetService<ShopDatabaseService>()->GetCalculatedIdsFromCardCosmeticShop();
  // The current shop offer wins over a direct purchase: a skin that has both leads to the shop.
  if (std::ranges::count(onOffer, skin.Record.CosmeticId) > 0) {
    ShowSkinInShop(*this, skin.Record.CosmeticId);
    audio.PlaySfxUI("Shop/Unlock Screen Appear");
  } else if (skin.Record.CanBePurchasedDirectly) {
    audio.PlaySfxUI("Shop/Common Style Byte Impact");
    screens.Get<TapToBuyCosmeticPayload>(
        [skin](TapToBuyCosmeticPayload& offer) { offer.Initialize(skin); });
  } else {
    ShowFailure(*this, "Cosmetic Unavailable",
                "This Cosmetic can't be purchased directly. Explore the Divuda to learn how to "
                "unlock it!",
                "OK");
  }
}
