/*
 * Three buttons that show a state and pass on what follows from it. The star sends its change to
 * the deck service, the favourites' button writes into the filter that it is handed, and the edit
 * button only changes its label and animation.
 */
#include "collection/decks/DeckButtons.h"

#include "data/decks/DeckDatabaseService.h"
#include "data/filters/Filter.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(FavoriteButton);
REGISTER_COMPONENT(FavoriteFilterButton);
REGISTER_COMPONENT(EditDeckButton);

void FavoriteButton::Set(bool state) {
  _imageOn->SetActive(state);
  _imageOff->SetActive(!state);
}

// Works on a copy: neither the caller's model nor the two images change here. The star turns when
// Set is called with the new state.
void FavoriteButton::Flip(DeckModel deck) {
  deck.Metadata.IsFavorite = !deck.Metadata.IsFavorite;
  Get<Animator>()->Trigger("Pop");
  GetService<DeckDatabaseService>()->SetFavoriteDeck(deck);
}

void FavoriteFilterButton::Set(bool state, Filter& filter) {
  _state = state;
  for (const auto& part : _styleOn) part->SetActive(state);
  for (const auto& part : _styleOff) part->SetActive(!state);
  // The filter is written even if the state stays the same. DeckList relies on this to put the
  // star back into a filter that it has just cleared.
  if (state) {
    filter.AddFilter(FilterType::Favorite, true);
  } else {
    filter.RemoveFilter(FilterType::Favorite, true);
  }
}

void EditDeckButton::SetState(State state, const DeckModel& deck) {
  _state = state;
  const bool leadsBack = state == State::Preview;
  const bool canBeBuilt = deck.Id != 0 && deck.DeckType != DeckType::Pro;
  _buttonLabel->SetText(leadsBack ? "MY DECKS" : "EDIT");
  _animator->Trigger(leadsBack ? "MyDecks" : "Edit");
  _animator->Set("Enabled", leadsBack || canBeBuilt);
}
