/*
 * Fills a tile with one skin after the other, making the view at the first entry with a positive
 * CosmeticId.
 */
#include "cards/card/DynamicCardCosmeticContainer.h"

#include "engine/reflect/Register.h"
#include "protocol/collection/CosmeticPlayerInfo.h"

REGISTER_COMPONENT(DynamicCardCosmeticContainer);

void DynamicCardCosmeticContainer::SetSubjectData(const CosmeticPlayerInfo& data) {
  if (instantiatedSubject) {
    // An existing view is hidden, not destroyed, and also takes a default look.
    instantiatedSubject->GetObject().SetActive(data.Record.CardId != 0);
    if (data.Record.CardId == 0) return;
  } else {
    // A card's default look has no view of its own.
    if (data.Record.CosmeticId <= 0) return;
    instantiatedSubject = Instantiate(cosmeticTemplate, *this);
    ++version;
  }
  if (auto* view = instantiatedSubject->As<ICosmeticSubject>()) view->ParseData(data);
}
