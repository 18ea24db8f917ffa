#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include "engine/reflect/EnumName.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/collection/CosmeticCommands.h"
#include "protocol/shop/ShopInventory.h"
#include "server/Balances.h"
#include "server/Offers.h"
#include "server/Service.h"

namespace json = boost::json;

namespace server {
namespace {
/// What is left of today's offers. Every weekday has its own.
constexpr const char* kToday = "TodaysCosmetics";

using Skins = std::vector<CosmeticPlayerInfo*>;

Skins AllSkins(GetAllCardCosmeticsResponse& wardrobe) {
  Skins all;
  for (auto& [card, skins] : wardrobe.Cosmetics.value().PlayerCardCosmetics) {
    for (CosmeticPlayerInfo& skin : skins) all.push_back(&skin);
  }
  return all;
}
Skins WithIds(Skins skins, const std::vector<int32_t>& ids) {
  std::erase_if(skins, [&](const CosmeticPlayerInfo* skin) {
    return std::ranges::count(ids, skin->Record.CosmeticId) == 0;
  });
  return skins;
}

/// Those that an offer names; the others of a pack are drawn.
std::vector<int32_t> NamedSkins(const CardCosmeticSkin& skin) {
  return {skin.CosmeticId};
}
std::vector<int32_t> NamedSkins(const CardCosmeticPack& pack) {
  return pack.DisplayData.ContentIds;
}

GetShopInventoryCosmeticsResponse CosmeticShop(Player& player) {
  GetShopInventoryCosmeticsResponse shop;
  if (const json::value* today = player.Find(kToday)) FromJson(json::serialize(*today), shop);
  const DateTime end = ShopInventoryCosmetics(shop.Packs, shop.Skins).GetClosestRefreshTimeUtc();
  if (end != NextMidnight()) shop = player.Get<GetShopInventoryCosmeticsResponse>();
  auto wardrobe = player.Get<GetAllCardCosmeticsResponse>();
  const auto update = [all = AllSkins(wardrobe)](auto& offer) {
    offer.ShopSlot.RefreshTime = NextMidnight();
    const Skins given = WithIds(all, NamedSkins(offer));
    if (!given.empty() && std::ranges::all_of(given, &CosmeticPlayerInfo::IsUnlocked)) {
      offer.ShopSlot.Stock = 0;
    }
    if (offer.ShopSlot.Stock == 0) offer.IsAvailableForPurchase = false;
  };
  std::ranges::for_each(shop.Packs, update);
  std::ranges::for_each(shop.Skins, update);
  return shop;
}

GetShopInventoryCosmeticsResponse GetCosmetics(Player& player,
                                               const GetShopInventoryCosmeticsRequest& request) {
  auto shop = CosmeticShop(player);
  const auto isUnwanted = [&](const ShopProduct& offer) {
    return std::ranges::count(request.Positions, offer.ShopSlot.Position) == 0;
  };
  std::erase_if(shop.Packs, isUnwanted);
  std::erase_if(shop.Skins, isUnwanted);
  return shop;
}

/// Who has it already gets its worth in credits.
ShopPurchaseResultCardCosmetics Unlock(Player& player, CosmeticPlayerInfo& skin) {
  ShopPurchaseResultCardCosmetics result{.PreviousFragments = skin.NumFragments};
  const int32_t all = skin.Record.MaxFragments;
  if (skin.IsUnlocked) {
    result.PackOverflowCount = all;
    result.PackOverflowExchangeRate = skin.PremiumCurrencyValue / all;
    result.PackOverflowCurrencyGained = all * result.PackOverflowExchangeRate;
    Earn(player, Currency::Premium, result.PackOverflowCurrencyGained);
  }
  skin.NumFragments = all;
  skin.IsUnlocked = true;
  result.NewFragments = skin.NumFragments;
  result.Cosmetic = skin;
  return result;
}

/// What a pack may have inside. "ClassMagic" is for this class alone.
Skins InPack(const Player& player, Skins skins, const CardCosmeticPack& pack) {
  CardClass only;
  if (!EnumFromName("Card" + pack.DisplayData.AssetKey, only)) return skins;
  std::set<int32_t> ofClass;
  const auto cards = player.Get<GetClientCardsResponse>();
  for (const CardDbRecord& card : cards.Cards.value()) {
    if (card.card_class == only) ofClass.insert(card.card_template_id);
  }
  std::erase_if(skins, [&](const auto* skin) { return !ofClass.contains(skin->Record.CardId); });
  return skins;
}

/// Those that the player doesn't have yet come first, and of these such as his cards can wear.
Skins Draw(Skins skins, const CardCosmeticPackDraw& draw, Player& player) {
  std::erase_if(skins, [&](const auto* skin) { return skin->Record.Rarity != draw.Rarity; });
  player.luck.Shuffle(skins);
  const auto owned = player.Get<GetClientCardsResponse>().PlayerCards;
  std::ranges::stable_partition(skins, [&](const auto* skin) {
    const auto card = owned.find(uint32_t(skin->Record.CardId));
    return card != owned.end() && card->second.Activated;
  });
  std::ranges::stable_partition(skins, [](const auto* skin) { return !skin->IsUnlocked; });
  skins.resize(std::min(skins.size(), size_t(draw.Count)));
  return skins;
}

PurchaseShopContentCardCosmeticsResponse Buy(
    Player& player, const PurchaseShopContentCardCosmeticsRequest& request) {
  PurchaseShopContentCardCosmeticsResponse answer;
  answer.ProductId = request.ProductId;
  auto shop = CosmeticShop(player);
  CardCosmeticPack* pack = FindOffer(shop.Packs, request);
  CardCosmeticSkin* skin = FindOffer(shop.Skins, request);
  if (!Sell(player, pack ? static_cast<ShopProduct*>(pack) : skin, answer)) return answer;
  player.Set(kToday, json::parse(ToJson(shop)));

  auto wardrobe = player.Get<GetAllCardCosmeticsResponse>();
  const Skins all = AllSkins(wardrobe);
  const auto add = [&](CosmeticPlayerInfo* drawn) {
    answer.PackPurchaseResults.push_back(Unlock(player, *drawn));
  };
  for (auto* each : WithIds(all, pack ? NamedSkins(*pack) : NamedSkins(*skin))) add(each);
  if (answer.PackPurchaseResults.empty() && pack) {
    const Skins inside = InPack(player, all, *pack);
    for (const CardCosmeticPackDraw& draw : pack->PackDraws) {
      for (auto* drawn : Draw(inside, draw, player)) add(drawn);
    }
  }
  player.Set(wardrobe);
  return answer;
}

const Service cosmeticShop{GetCosmetics, Buy};
}  // namespace
}  // namespace server
