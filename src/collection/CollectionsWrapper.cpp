#include "collection/CollectionsWrapper.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(CollectionsWrapper);

void CollectionsWrapper::OnOpen() {
  if (_currentState == CollectionState::None) ToggleDecks(true);
  incomingLink.reset();
}

bool CollectionsWrapper::Enter(CollectionState state) {
  return std::exchange(_currentState, state) != state;
}

void CollectionsWrapper::ToggleDecks(bool on) {
  _decksLayer->SetActive(on);
  if (on) Enter(CollectionState::Decks);
}

void CollectionsWrapper::ToggleCards(bool on) {
  _cardsLayer->SetActive(on);
  if (on) Enter(CollectionState::Cards);
}

void CollectionsWrapper::ToggleSkins(bool on) {
  _wardrobeLayer->SetActive(on);
  if (on) Enter(CollectionState::Skins);
}

void CollectionsWrapper::ToggleEmotes(bool on) {
  _emotesLayer->SetActive(on);
  if (on) Enter(CollectionState::Emotes);
}

void CollectionsWrapper::TogglePros(bool on) {
  _prosLayer->SetActive(on);
  if (on) Enter(CollectionState::Pros);
}
