/*
 * Loads the character of a touched friend card and unloads it on release; a touch on any other
 * type of card loads nothing, though its release still calls Unload.
 */
#include "match/board/cards/FriendAtHand.h"

#include "cards/card/CardDataSubject.h"
#include "cards/character/SpineCharacter.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(FriendAtHand);

void FriendAtHand::OnPointerDown(PointerEvent&) {
  const CardDataElement& card = *Get<CardDataSubject>()->CardDataElement();
  if (card.CardType() != CardType::Friend) return;
  const auto& skins = *GetService<CosmeticDatabaseService>();
  _character->Load("CardCharacters", card.CanonicalName(),
                   skins.GetCosmeticById(card.CosmeticID()).Record.AssetName, {}, {});
}

void FriendAtHand::OnPointerUp(PointerEvent&) {
  _character->Unload();
}
