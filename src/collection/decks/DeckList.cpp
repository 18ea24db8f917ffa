#include "collection/decks/DeckList.h"

#include "collection/decks/Deck.h"
#include "collection/decks/DeckButtons.h"
#include "collection/filters/FiltersScreen.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/decks/DeckEvents.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "net/Ask.h"
#include "ui/kit/scrolling/SmartScrollRect.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(DeckList);

void DeckList::Created() {
  FilteredList::Created();
  // A deck shows its pro, counts its cards, and tells the level that unlocks it.
  Follow<DeckDatabaseService, ProfessionalDatabaseService, CardDatabaseService, MilestoneService>(
      *this, &DeckList::OnDecksChanged);
  Listen(&DeckList::OnDeckCreated);
  _list->RepositionAction = [this](int index, Rect& cell) {
    cell.Get<Deck>()->NetworkInjectData(_filteredDecks[size_t(index)]);
  };
}

void DeckList::RefreshDeckList() {
  _initialized = true;
  ReapplyInPlace();
}

void DeckList::OnDecksChanged() {
  // Otherwise it is refreshed when it is shown.
  if (!_initialized || !IsActiveAndEnabled()) return;
  _staying = _filteredDecks;
  ReapplyInPlace();
  _staying.clear();
}

void DeckList::RectChanged() {
  // A phone was unfolded: another number of columns fits.
  DetermineGridSize();
  _list->Rearrange();
}

void DeckList::ShowFiltered() {
  const auto* decks = GetService<DeckDatabaseService>();
  _filteredDecks.clear();
  for (const DeckModel& deck : decks->Decks()) {
    const bool stays =
        std::ranges::any_of(_staying, [&](const DeckModel& each) { return each.Equals(deck); });
    if (stays || _currentFilter.PassThrough(deck, FilterMode::All, true, *decks)) {
      _filteredDecks.push_back(deck);
    }
  }
  _nothingFound->SetActive(_filteredDecks.empty());
  SetTopPadding(_currentFilter.Copy().RemoveStage(FilterType::Favorite).HasFilters());
  DetermineGridSize();
  _list->Show(int(_filteredDecks.size()),
              [this](Rect& content) -> Component& { return Spawn(_deckTemplate, content); });
  SetNewDeckButtonState();
}

void DeckList::DetermineGridSize() {
  const float width = GetRect().Width();
  const float columns = width < _threeColumnsFrom ? 2 : 3;
  const float room =
      width - _list->GetPadding().Along(Axis::Horizontal) - _columnGap * (columns - 1);
  _list->SetCellSize({std::floor(room / columns), _list->CellSize().y});
}

void DeckList::ScrollToDeck(const DeckModel& deck) {
  const auto found = std::ranges::find_if(_filteredDecks,
                                          [&](const DeckModel& each) { return each.Equals(deck); });
  if (found == _filteredDecks.end()) return;
  const float top = -_list->GetGridPos(int(found - _filteredDecks.begin())).y;
  const float above = (_list->Viewport().Height() - _list->CellSize().y) / 2;
  _list->JumpTo({_list->Content()->AnchoredPosition().x, ScrollLimited(top - above)});
}

void DeckList::OnNewDeck() {
  GetService<DeckDatabaseService>()->CreateDeck();
}

void DeckList::SetNewDeckButtonState() {
  const bool isCreating =
      IsAsking(*this, typeid(CreateDeckRequest)) || IsAsking(*this, typeid(DuplicateDeckRequest));
  _newDeckButton->SetInteractable(!isCreating);
  _newDeckTextLabel->SetText(isCreating ? "CREATING..." : "NEW DECK");
}

void DeckList::OnDeckCreated(const DeckCreated& event) {
  if (event.Deck.Id == 0) return;
  // It has no star yet, and may not be what the player has searched for before.
  _favoriteFilterButton->Set(false, _currentFilter);
  OnClearFilters();
  // Through the menu: a deck may also have been copied on the dashboard. A player who has been told
  // that it failed is doing something else by now.
  if (IsAnswer(*this) && IsStillThere(*this)) GoToDeckBuilder(*this, event.Deck);
}

void DeckList::OnOpenFilters() {
  GetService<ScreenManager>()->Get<DeckListFiltersScreen>(
      [self = Ref(*this)](FiltersScreen& screen) {
        if (!self) return;
        self->EditFilterOn(screen);
        // The screen knows nothing of the star, and its Clear must not undo it.
        screen.OnApply = [self](Filter filter) {
          if (!self) return;
          self->_favoriteFilterButton->Set(self->_favoriteFilterButton->State(), filter);
          self->ApplyFilters(filter);
        };
      });
}

void DeckList::OnClearFilters() {
  _currentFilter.ClearFilters();
  _favoriteFilterButton->Set(_favoriteFilterButton->State(), _currentFilter);
  ReapplyFilters();
}

void DeckList::OnClickFavoriteFilter() {
  _favoriteFilterButton->Set(!_favoriteFilterButton->State(), _currentFilter);
  ReapplyFilters();
}
