/*
 * Turns the candidate cards that a subclass supplies into one scrolling grid. A new filter, sort
 * choice or direction leads to CreateSortedSections, which filters and groups the cards and
 * flattens the groups into _filteredAndSortedCards, a plain list of ids. The scrolling list asks
 * for cells by index into those ids; UpdateSubjectData fills each cell, and the subclass adds its
 * touch behaviour in SetUpCell.
 */
#include "collection/grid/CardGrid.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/DynamicCardContainer.h"
#include "collection/filters/FiltersScreen.h"
#include "collection/grid/DisplayCard.h"
#include "collection/grid/LabeledSection.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/NewContent.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/ColorPalette.h"
#include "engine/motion/Tween.h"
#include "engine/ui/controls/Dropdown.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

Rect& CardGrid::InventoryContentParent() const {
  return *_list->Content();
}

CardList CardGrid::AllCards() const {
  CardList cards = Candidates();
  std::erase_if(cards, [](auto* card) { return card->card_type == CardType::Superpower; });
  return cards;
}

// Stores the sort without rebuilding the sections, so a later OnSortChanged with the same value
// does nothing.
void CardGrid::ShowSort(int sort) {
  _currentSort = sort;
  _sortDropdown->SetValueSilently(sort);
}

void CardGrid::OnSortChanged(int sort) {
  if (std::exchange(_currentSort, sort) != sort) CreateSortedSections();
}

void CardGrid::OnReverseSort() {
  _reverseSort = !_reverseSort;
  _reverseIcon->SetScale(Vec3(1, _reverseSort ? -1 : 1, 1));
  CreateSortedSections();
}

void CardGrid::OnOpenFilters() {
  // The grid may be gone when the screen arrives, so the callback holds a Ref and tests it before
  // use.
  GetService<ScreenManager>()->Get<DeckBuilderFiltersScreen>(
      [self = Ref(*this)](FiltersScreen& screen) {
        if (self) self->EditFilterOn(screen);
      });
}

void CardGrid::ShowFiltered() {
  SetTopPadding(_currentFilter.HasFilters(), CoveredHeight());
  CreateSortedSections();
}

void CardGrid::CreateSortedSections() {
  const CardDatabaseService& collection = *GetService<CardDatabaseService>();
  auto sections = CardGroupingControl::GetCardGroups(
      collection, GroupingOf(_currentSort),
      _currentFilter.PassThrough(AllCards(), FilterMode::All, true, collection), false,
      _reverseSort);
  if (_reverseSort) std::ranges::reverse(sections);

  RecycleWidgets(_sectionHeaderTemplate);
  _filteredAndSortedCards.clear();
  SmartScrollRect::Headers headers;
  for (const CardSection& section : sections) {
    if (sections.size() > 1) {
      // A place counts the headers and cards before it. With sections of 3 and 2 cards the headers
      // land at 0 and at 1 + 3 = 4; a lone section gets none.
      const int place = int(headers.size() + _filteredAndSortedCards.size());
      headers[place] = MakeHeader(section);
    }
    for (auto* card : section.Cards) _filteredAndSortedCards.push_back(card->card_template_id);
  }
  // An empty card database is no failed search, so the message stays off until there are cards to
  // filter.
  _nothingFound->SetActive(_filteredAndSortedCards.empty() && !collection.Cards().empty());
  _list->RepositionAction = [this](int index, Rect& cell) { UpdateSubjectData(index, cell); };
  _list->Show(
      int(_filteredAndSortedCards.size()),
      [this](Rect& content) -> Component& { return Spawn(_cardContainer, content); },
      std::move(headers));
}

Rect& CardGrid::MakeHeader(const CardSection& section) {
  LabeledSection& header = Spawn(_sectionHeaderTemplate, *_list->Content());
  // Headers are recycled, so without this the icon and colour of an earlier class section would
  // stay.
  header.Reset();
  const bool isClass = section.Class != CardClassNil;
  if (isClass) {
    header.SetIcon("ClassIcons[" + section.Label + "]");
    header.SetColor(ColorPalette::GetPrimaryClassColorFromString(section.Label));
  }
  header.SetLabelText(section.Label, isClass ? ClassNote(section.Class) : "");
  return header.GetRect();
}

void CardGrid::UpdateSubjectData(int index, Rect& cell) {
  const int32_t id = _filteredAndSortedCards[size_t(index)];
  const auto* cards = GetService<CardDatabaseService>();
  auto& container = *cell.Get<DynamicCardContainer>();
  container.SetSubjectData(
      DisplayCard(*this, cards->GetRecord(id)),
      GetService<NewContentPlayerPreference>()->HasRecord({eNewContentType::Card, id}),
      cards->CardLevelUnseen(uint32_t(id)));
  // SetUpCell may rely on a subject, so a container without one is skipped.
  if (container.CardSubject()) SetUpCell(container, id);
}

std::vector<DynamicCardContainer*> CardGrid::CellsOf(int32_t cardId) {
  return GetWidgetsWhere(_cardContainer, [cardId](DynamicCardContainer& cell) {
    return cell.CardSubject() && cell.CardSubject()->CardTemplateId() == cardId;
  });
}

void CardGrid::ForgetNew(int32_t cardId) {
  // The record goes first, as cells filled later read it in UpdateSubjectData; those that show the
  // card now are changed directly.
  GetService<NewContentPlayerPreference>()->RemoveRecord({eNewContentType::Card, cardId});
  for (DynamicCardContainer* cell : CellsOf(cardId)) cell->SetIsNew(false);
}

bool CardGrid::ScrollToCard(int32_t cardId, Seconds length, float margin) {
  const auto found = std::ranges::find(_filteredAndSortedCards, cardId);
  if (found == _filteredAndSortedCards.end()) return false;
  const Vec2 place = _list->GetGridPos(int(found - _filteredAndSortedCards.begin()));
  _list->StopMovement();
  // A place.y of -500 with a top padding of 40 and a margin of 10 gives 450 before limiting, which
  // leaves the card 50 below the top edge: padding plus margin.
  MoveTo(*_list->Content(), {0, ScrollLimited(-place.y - _list->GetPadding().top - margin)}, length)
      .Along(Axis::Vertical);
  return true;
}
