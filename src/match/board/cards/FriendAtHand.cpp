#include "match/board/cards/FriendAtHand.h"

#include "cards/character/SpineCharacter.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(FriendAtHand);

void FriendAtHand::UpdateState() {
  const CardDataElement& card = *TypedData();
  const bool isFriend = card.CardType() == CardType::Friend;
  const std::pair wanted(isFriend ? card.CanonicalName() : "", card.CosmeticID());
  if (std::exchange(_kept, wanted) == wanted) return;
  SpineCharacter& character = Target(_character);
  if (wanted.first.empty()) return character.Unload();
  const auto& skins = *GetService<CosmeticDatabaseService>();
  character.Load("CardCharacters", wanted.first,
                 skins.GetCosmeticById(wanted.second).Record.AssetName, {}, {});
}
