/*
 * Lists the loaded cards or skins in cells made from one template. Enabled starts Fill, which
 * waits for both databases, hides the offline notice and hands the list its callbacks. From then
 * on the list asks for a cell by index, and ShowCard or ShowSkin looks the record up and passes it
 * to whichever kind of widget the cell has.
 */
#include "devtools/GalleryCatalogue.h"

#include "cards/card/DynamicCardContainer.h"
#include "cards/card/DynamicCardCosmeticContainer.h"
#include "cards/skins/WidgetCosmetic.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/PageScrollView.h"
#include "ui/kit/scrolling/DragRouting.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

REGISTER_COMPONENT(GalleryCatalogue);

void GalleryCatalogue::Enabled() {
  // Sideways the gallery turns its pages.
  if (auto* pager = FindAbove<PageScrollView>()) {
    // Enabled can run more than once, so the drag component is reused instead of added again.
    _list->GetObject().GetOrAdd<PassOnPointerHorizontalDrag>().Initialize(pager->GetObject());
  }
  Run(Fill());
}

Task GalleryCatalogue::Fill() {
  const auto* cards = GetService<CardDatabaseService>();
  const auto* skins = GetService<CosmeticDatabaseService>();
  // Both must be loaded whichever kind is shown; until then the notice stays and the list isn't
  // set up.
  co_await Until([=] { return cards->IsLoaded() && skins->IsLoaded(); });
  _offline->SetActive(false);
  _list->RepositionAction = [this](int index, Rect& cell) {
    _skins ? ShowSkin(index, cell) : ShowCard(index, cell);
  };
  _list->Show(
      int(_skins ? skins->GetAllCosmetics().size() : cards->Cards().size()),
      [this](Rect& content) -> Component& { return Instantiate(_cell, content).GetRect(); });
}

void GalleryCatalogue::ShowCard(int index, Rect& cell) const {
  const auto& cards = *GetService<CardDatabaseService>();
  CardData card{.card_db_record = cards.Cards()[size_t(index)]};
  const auto id = uint32_t(card.card_db_record.card_template_id);
  // The record alone doesn't hold the player's progress, so the effect level comes from his own
  // data for this card.
  card.CardFXLevel = cards.GetPlayerCardData(id).Unlocks.GetShaderLevel();
  if (auto* container = cell.Get<DynamicCardContainer>()) {
    // The second argument is true for one card in seven: indexes 3, 10, 17 and so on.
    return container->SetSubjectData(card, index % 7 == 3, cards.CardLevelUnseen(id));
  }
  for (auto* view : cell.GetObject().FindAll<CardDataSubject>()) view->ParseCardData(card);
}

void GalleryCatalogue::ShowSkin(int index, Rect& cell) const {
  const auto& skins = *GetService<CosmeticDatabaseService>();
  const auto skin = skins.GetAllCosmetics()[size_t(index)];
  if (auto* container = cell.Get<DynamicCardCosmeticContainer>()) {
    return container->SetSubjectData(skin);
  }
  // A cell for skins without the dynamic container needs this wrapper, through which its widget
  // and collection label are reached.
  const auto& parts = *cell.Get<CosmeticWidgetLayoutWrapper>();
  // Even indexes are shown alive and odd ones not, so both states stand side by side.
  parts.widgetCosmetic->NetworkInjectData(skin, true, /*alive*/ index % 2 == 0);
  parts._collectionTxt->SetText(skins.Cosmetics().GetSet(skin.Record.SetId).Name);
}
