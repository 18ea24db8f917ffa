/*
 * Fills the detail parts of the large card and pro views from the data element that an observer is
 * bound to. The type bodies and floor tabs are existing objects that are switched on and off.
 * Flavor notes are discarded and made anew at an update, while the superpower cards are made once
 * and then refilled.
 */
#include "cards/card/CardDetailObservers.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardLevelObservers.h"
#include "cards/card/CardSubjectData.h"
#include "cards/card/CardTextBoxes.h"
#include "cards/card/CardTouchController.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ExpandedViewCardTypeObserver);
REGISTER_COMPONENT(PlayabilityDataObserver);
REGISTER_COMPONENT(FlavorTextObserver);
REGISTER_COMPONENT(ProSuperPowersGroupObserver);

void ExpandedViewCardTypeObserver::ShowBodyOf(CardType type) {
  if (_friendBody) _friendBody->SetActive(type == CardType::Friend);
  if (_powerBody) _powerBody->SetActive(type == CardType::Power);
  if (_superpowerBody) _superpowerBody->SetActive(type == CardType::Superpower);
}

void PlayabilityDataObserver::UpdateState() {
  const std::vector<TrackLevelType>& floors = TypedData()->Tracks();
  // A tab's place in the list is its TrackLevelType, so the order of the tabs must match the enum,
  // and an empty slot still counts. A card whose one floor is TrackLevelType(2) lights just the
  // third tab.
  for (size_t i = 0; i < _trackLevelTabs.size(); ++i) {
    if (!_trackLevelTabs[i]) continue;
    _trackLevelTabs[i]->SetActive(floors.empty() || std::ranges::count(floors, TrackLevelType(i)));
  }
}

void FlavorTextObserver::UpdateState() {
  Object& container = Target(_container);
  // Even while the view is off, otherwise they would be there twice when it comes back.
  for (FlavorText* old : container.FindAll<FlavorText>(Search::All)) {
    if (old->GetObject().IsActive()) old->GetObject().Discard();
  }

  const FlavorTextDataElement& notes = *TypedData();
  for (size_t i = 0; i < notes.FlavorTexts.size(); ++i) {
    // Skipping a text doesn't shift the index: if the first is empty and the second isn't, the
    // single note still gets true and the lock FlavorText2.
    if (notes.FlavorTexts[i].empty()) continue;
    FlavorText& note = Instantiate(_flavorTemplate, container);
    note.UpdateContent(notes.FlavorTexts[i], i % 2 == 1);
    const auto type = i == 0 ? LevelLockType::FlavorText1 : LevelLockType::FlavorText2;
    if (notes.DataType == FlavorTextDataElement::Type::Pro) {
      if (auto* lock = note.Get<ProLevelLockedItem>()) lock->SetType(type);
    } else if (auto* lock = note.Get<CardLevelLockedItem>()) {
      lock->SetType(type);
    }
  }
}

void ProSuperPowersGroupObserver::UpdateState() {
  Object& container = Target(_container);
  while (int(_cards.size()) < _maxDisplay) _cards.push_back(Instantiate(_cardTemplate, container));
  const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(TypedData()->Value());
  container.SetActive(pro.id > 0);
  if (pro.id <= 0) return;

  const std::vector<int32_t>& superpowers = pro.superpower_card_templates;
  for (size_t i = 0; i < _cards.size(); ++i) {
    Object& card = _cards[i]->GetObject();
    // With three cards and two superpowers the third card goes off; superpowers beyond the number
    // of cards are left out.
    card.SetActive(i < superpowers.size());
    if (i >= superpowers.size()) continue;
    DataSubjectExtensions::ParseCardDataToSubjectByCardId(*_cards[i], superpowers[i], *this);
    card.GetOrAdd<CardTouchController>().SetupDefault(nullptr, _expandedViewLayer);
  }
}
