/*
 * Lets a player wear skins and buy single ones for credits. Both handlers change a copy of
 * GetAllCardCosmeticsResponse, which is stored only on success, so a refusal leaves everything as
 * it was.
 */
#include "protocol/collection/CosmeticCommands.h"
#include "server/Balances.h"
#include "server/Service.h"

namespace server {
namespace {

// A card without skins gets an empty list here, in which nothing is owned.
std::vector<CosmeticPlayerInfo>& SkinsOf(GetAllCardCosmeticsResponse& answer, int32_t cardId) {
  return answer.Cosmetics->PlayerCardCosmetics[cardId];
}

EquipGlobalCosmeticResponse EquipSkin(Player& player, const EquipGlobalCosmeticRequest& request) {
  auto answer = player.Get<GetAllCardCosmeticsResponse>();
  const std::vector<CosmeticPlayerInfo>& skins = SkinsOf(answer, request.CardId);
  const bool isOwned = std::ranges::any_of(skins, [&](const CosmeticPlayerInfo& skin) {
    return skin.Record.CosmeticId == request.CosmeticId && skin.IsUnlocked;
  });
  std::vector<int32_t>& worn = answer.Cosmetics->GlobalCardCosmetics;
  if (request.CosmeticId != 0 && !isOwned) {
    return {.Error = "CosmeticNotOwned", .EquippedCosmetics = worn};
  }
  // The worn skins of all cards share one list. Taking off each skin of this card first leaves it
  // with one at most. Id 0 puts none on in its place.
  for (const CosmeticPlayerInfo& skin : skins) std::erase(worn, skin.Record.CosmeticId);
  if (request.CosmeticId != 0) worn.push_back(request.CosmeticId);
  player.Set(answer);
  return {.EquippedCosmetics = worn};
}

PurchaseCosmeticResponse Purchase(Player& player, const PurchaseCosmeticRequest& request) {
  auto answer = player.Get<GetAllCardCosmeticsResponse>();
  for (auto& [card, skins] : answer.Cosmetics->PlayerCardCosmetics) {
    for (CosmeticPlayerInfo& skin : skins) {
      if (skin.Record.CosmeticId != request.CosmeticId) continue;
      const bool isForSale = skin.Record.CanBePurchasedDirectly && !skin.IsUnlocked;
      // Pay is asked only when the skin is for sale and still locked, so nobody pays twice for it.
      if (!isForSale || !Pay(player, Currency::Premium, skin.PremiumCurrencyCost)) {
        return {.CosmeticId = request.CosmeticId};
      }
      skin.IsUnlocked = true;
      player.Set(answer);
      return {.CosmeticId = request.CosmeticId, .Success = true};
    }
  }
  return {.CosmeticId = request.CosmeticId};
}

const Service cosmetics{DataFile{"cosmetics.json", "GetAllCardCosmeticsResponse"}, EquipSkin,
                        Purchase};
}  // namespace
}  // namespace server
