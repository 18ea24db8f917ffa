/*
 * Spawns a card for each id, fills its subject and sets up its touch. ReSort later changes only
 * the sibling order, going by each card's "Equipped" element, its legendary flag and its unlock
 * level.
 */
#include "collection/pros/CardSubjectGroup.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardSubjectData.h"
#include "cards/card/CardTouchController.h"
#include "core/ServiceLocator.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/ScrollView.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(CardSubjectGroup);

void CardSubjectGroup::Initialize(std::span<const int32_t> cardIds) {
  const auto show = [this](CardDataSubject& card, int32_t id) {
    DataSubjectExtensions::ParseCardDataToSubjectByCardId(card, id, *this);
    card.GetObject().GetOrAdd<CardTouchController>().SetupDefault(nullptr, {}, -1,
                                                                  _parentScrollRect.Get());
  };
  SpawnEach(_cardTemplate, _container, cardIds, std::identity(), show);
}

void CardSubjectGroup::InitializeSuperpowers(std::span<const int32_t> superpowerIds) {
  Initialize(superpowerIds);
  // The cards must be spawned and filled by now, since the id is read back from each subject.
  for (CardDataSubject* card : GetCards()) {
    DataSubjectExtensions::AddSuperpowerDataToSubject(*card, card->CardTemplateId(), *this);
  }
}

std::vector<CardDataSubject*> CardSubjectGroup::GetCards() {
  return GetWidgets(_cardTemplate);
}

void CardSubjectGroup::ReSort() {
  const auto& pros = *GetService<ProfessionalDatabaseService>();
  std::vector<CardDataSubject*> equipped, spare;
  for (CardDataSubject* card : GetCards()) {
    // A card without the element counts as not equipped.
    const auto isEquipped = card->Get<BoolDataElement>("Equipped");
    (isEquipped && isEquipped->Value() ? equipped : spare).push_back(card);
  }
  const auto isLegendary = [](auto* card) { return card->GetCardDbRecord().is_legendary; };
  // As false sorts before true, the legendary card ends last and the reversal brings it to the
  // front: plain A, legendary B, plain C become A, C, B, then B, C, A.
  std::ranges::stable_sort(equipped, {}, isLegendary);
  std::ranges::reverse(equipped);
  // The pair is compared by the flag first, so legendary cards stay last whatever their unlock
  // level.
  std::ranges::stable_sort(spare, {}, [&](auto* card) {
    return std::pair(isLegendary(card), pros.GetSuperPowerUnlockLevel(card->CardTemplateId()));
  });
  for (const auto& cards : {equipped, spare}) {
    for (CardDataSubject* card : cards) card->GetObject().SetSiblingIndex(-1);
  }
}
