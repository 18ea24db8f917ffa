/*
 * Feeds the grid with the whole card database and decides what a tap on a cell does. The grid is
 * first filled by Initialize; from then on, changes of cards or texts go through ReapplyInPlace. A
 * tap and a MarkSeenEvent share one path, OnMarkSeen, to take a card's marks off.
 */
#include "collection/grid/CardsCollectionScreen.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardTouchController.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "protocol/match/SpeechBubbleCommands.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

REGISTER_COMPONENT(CardsCollectionScreen);

void CardsCollectionScreen::Created() {
  CardGrid::Created();
  Listen(&CardsCollectionScreen::OnMarkSeen);  // which comes when the player has left
  Listen(&CardsCollectionScreen::OnSpeechLine);
}

void CardsCollectionScreen::Enabled() {
  Follow<CardDatabaseService>(*this, &CardsCollectionScreen::OnCardsChanged);
  Texts::Changed().Add(this, &CardsCollectionScreen::OnCardsChanged);
  OnCardsChanged();
}

void CardsCollectionScreen::Initialize() {
  if (!std::exchange(_isInitialized, true)) ReapplyInPlace();
}

void CardsCollectionScreen::OnCardsChanged() {
  // Before Initialize there is nothing to refresh, and the first fill reads the current cards
  // anyway.
  if (_isInitialized) ReapplyInPlace();
}

void CardsCollectionScreen::LeadToUpgradeable() {
  // This has to come before SetSort, which stores the new sort as well: OnSortChanged would then
  // see no change and leave the old sections standing.
  OnSortChanged(int(CardsSorts::Upgradeable));
  SetSort(CardsSorts::Upgradeable);
  if (IsReversed()) OnReverseSort();
  const auto isHidden = [this](uint32_t id) {
    return std::ranges::count(ShownCards(), int32_t(id)) == 0;
  };
  // Such as by the filter that a pro's button has left, for the cards of one class.
  const auto ready = GetService<CardDatabaseService>()->GetCardIdsWithBreadcrumbs();
  if (std::ranges::any_of(ready, isHidden)) ApplyFilters({});
  _list->StopMovement();
  _list->JumpTo({});
}

void CardsCollectionScreen::SetFilter(FilterType type, const FilterValue& value) {
  ApplyFilters(Filter().AddFilter(type, value));
}

CardList CardsCollectionScreen::Candidates() const {
  CardList cards;
  // The list points at the database's own records, so the loop must take them by reference;
  // pointers to copies would dangle.
  for (const CardDbRecord& card : GetService<CardDatabaseService>()->Cards()) {
    cards.push_back(&card);
  }
  return cards;
}

CardGrid::GroupingType CardsCollectionScreen::GroupingOf(int sort) const {
  using enum CardGroupingControl::GroupingType;
  // The order must match CardsSorts, whose value is the index: 1 gives CardLevel. Anything out of
  // range falls back to Class, such as 7, or -1, which becomes a huge size_t.
  constexpr GroupingType kGroupings[] = {Upgradeable, CardLevel, Class,           Name,
                                         Cost,        Health,    RecentlyUnlocked};
  return size_t(sort) < std::size(kGroupings) ? kGroupings[sort] : Class;
}

std::string CardsCollectionScreen::ClassNote(CardClass cardClass) const {
  return Texts::Say("Class level: {0}",
                    {GetService<CardDatabaseService>()->GetCardClassLevel(cardClass)});
}

void CardsCollectionScreen::SetUpCell(DynamicCardContainer& cell, int32_t cardId) {
  CardDataSubject& card = *cell.CardSubject();
  auto& touch = card.GetObject().GetOrAdd<CardTouchController>();
  touch.SetupDetailsViewable(card, nullptr, _list.Get());
  // Wraps the handler that SetupDetailsViewable has put there, so the setup must run first. The
  // capture copies the old handler before the assignment replaces it.
  touch.OnShortPress = [this, cardId, openDetails = touch.OnShortPress] {
    openDetails();
    OnMarkSeen({cardId});
  };
}

void CardsCollectionScreen::OnMarkSeen(const DynamicCardContainer::MarkSeenEvent& event) {
  GetService<CardDatabaseService>()->SetCardLevelSeen(uint32_t(event.CardTemplateId));
  ForgetNew(event.CardTemplateId);
}

void CardsCollectionScreen::OnSpeechLine(const SpeechBubbleLineCommand& line) {
  if (line.Name != "ScrollToResearchedCard") return;
  // Takes the first card in grid order that is researched but not activated; if no shown card
  // fits, nothing scrolls.
  const auto researched = std::ranges::find_if(ShownCards(), [this](int32_t id) {
    const auto* copy = GetService<CardDatabaseService>()->FindPlayerCard(uint32_t(id));
    return copy && copy->Researched && !copy->Activated;
  });
  if (researched != ShownCards().end()) ScrollToCard(*researched, 0.5);
}
