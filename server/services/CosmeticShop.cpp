#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>
#include <span>

#include "engine/reflect/EnumName.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/collection/CosmeticCommands.h"
#include "protocol/shop/ShopInventory.h"
#include "server/Balances.h"
#include "server/Service.h"
#include "server/services/Cards.h"
#include "server/services/Offers.h"

namespace json = boost::json;

namespace server {
namespace {
/// Today's offers, as this player has them.
constexpr const char* kToday = "TodaysCosmetics";

using Shop = GetShopInventoryCosmeticsResponse;

/// What use a skin is to a player: a friend of his can wear it, one whom he may get can, or he has
/// it.
enum class SkinUse { Now, Later, None };

struct Skin {
  CosmeticPlayerInfo* info;
  const CardDbRecord* wearer;
  SkinUse use;

  int32_t Id() const { return info->Record.CosmeticId; }
  int32_t Rarity() const { return info->Record.Rarity; }
  uint32_t Price() const { return uint32_t(info->PremiumCurrencyCost); }
};
using Skins = std::vector<Skin>;

struct Wardrobe {
  explicit Wardrobe(const Player& player)
      : own(player.Get<GetAllCardCosmeticsResponse>()), cards(CardsOf(player)) {
    auto& skins = own.Cosmetics.value().PlayerCardCosmetics;
    for (const CardDbRecord& card : cards.Cards.value()) {
      const auto ofCard = skins.find(card.card_template_id);
      if (ofCard == skins.end()) continue;
      const auto copy = cards.PlayerCards.find(uint32_t(card.card_template_id));
      const bool isHis = copy != cards.PlayerCards.end() && copy->second.Activated;
      for (CosmeticPlayerInfo& skin : ofCard->second) {
        all.push_back({&skin, &card,
                       skin.IsUnlocked ? SkinUse::None
                       : isHis         ? SkinUse::Now
                                       : SkinUse::Later});
      }
    }
  }

  GetAllCardCosmeticsResponse own;
  GetClientCardsResponse cards;
  Skins all;
};

bool IsSet(const CardCosmeticPack& pack) {
  return !pack.DisplayData.ContentIds.empty();
}

/// The skins of a set, or all that a pack may draw. "ClassMagic" is for this class alone.
Skins Inside(const CardCosmeticPack& pack, const Wardrobe& wardrobe) {
  CardClass only{};
  const bool isOfClass = EnumFromName("Card" + pack.DisplayData.AssetKey, only);
  Skins inside = wardrobe.all;
  std::erase_if(inside, [&](const Skin& skin) {
    if (IsSet(pack)) return std::ranges::count(pack.DisplayData.ContentIds, skin.Id()) == 0;
    return std::ranges::count(pack.PackDraws, skin.Rarity(), &CardCosmeticPackDraw::Rarity) == 0 ||
           (isOfClass && skin.wearer->card_class != only);
  });
  return inside;
}

/// A skin for somebody whom he doesn't have is replaced by another of its price, but none of the
/// day before.
void OfferSkins(std::vector<CardCosmeticSkin>& offers, const Wardrobe& wardrobe,
                const std::vector<CardCosmeticSkin>& before) {
  std::map<uint32_t, std::map<SkinUse, std::set<int32_t>>> byPrice;
  for (const Skin& skin : wardrobe.all) {
    if (skin.use == SkinUse::None ||
        std::ranges::count(before, skin.Id(), &CardCosmeticSkin::CosmeticId) == 0) {
      byPrice[skin.Price()][skin.use].insert(skin.Id());
    }
  }
  for (auto& [price, skins] : byPrice) {
    const auto others = std::ranges::stable_partition(
        offers, [&](const CardCosmeticSkin& offer) { return offer.OriginalCost == price; });
    std::span shelf(offers.begin(), others.begin());
    // His friends have nearly all of them: first comes what he has use for.
    for (SkinUse use : {SkinUse::Now, SkinUse::Later, SkinUse::None}) {
      const size_t count = std::min(skins[use].size(), shelf.size());
      FillShelf(shelf.first(count), &CardCosmeticSkin::CosmeticId, {.wanted = skins[use]}, kDay);
      shelf = shelf.subspan(count);
    }
  }
  for (CardCosmeticSkin& offer : offers) {
    const auto skin = std::ranges::find(wardrobe.all, offer.CosmeticId, &Skin::Id);
    if (skin == wardrobe.all.end()) continue;
    offer.DisplayData.Name = skin->info->Record.Name;
    for (int32_t& shown : offer.DisplayData.ContentIds) shown = offer.CosmeticId;
  }
}

/// Every weekday has its own offers. A set of which his friends can wear nothing, or that was there
/// the day before, is replaced by the next one of the week's.
Shop BeginDay(const Player& player, const Wardrobe& wardrobe, const Shop& before) {
  const auto worth = [&](const CardCosmeticPack& set) {
    const Skins inside = Inside(set, wardrobe);
    if (std::ranges::count(inside, SkinUse::Now, &Skin::use) == 0) return 0;
    const bool isNew = std::ranges::none_of(before.Packs, [&](const CardCosmeticPack& each) {
      return each.DisplayData.AssetKey == set.DisplayData.AssetKey;
    });
    return isNew ? 2 : 1;
  };
  Shop shop = player.Get<Shop>();
  for (int64_t day = Today() + 1; day < Today() + 7; ++day) {
    const Shop later = player.Get<Shop>(std::to_string(day));
    for (CardCosmeticPack& pack : shop.Packs) {
      for (const CardCosmeticPack& other : later.Packs) {
        if (!IsSet(pack) || other.ShopSlot.Position != pack.ShopSlot.Position) continue;
        if (worth(other) <= worth(pack)) continue;
        pack = other;
        pack.Uuid += fmt::format("-{}", Today());
      }
    }
  }
  for (CardCosmeticPack& pack : shop.Packs) pack.ShopSlot.RefreshTime = NextMidnight();
  for (CardCosmeticSkin& skin : shop.Skins) skin.ShopSlot.RefreshTime = NextMidnight();
  OfferSkins(shop.Skins, wardrobe, before.Skins);
  return shop;
}

/// It draws no more skins than he lacks, and costs less by what the others are worth.
void LeaveOutDoubles(CardCosmeticPack& pack, const Skins& inside) {
  uint32_t before = 0, now = 0;
  for (CardCosmeticPackDraw& draw : pack.PackDraws) {
    int32_t lacking = 0;
    uint32_t price = 0;
    for (const Skin& skin : inside) {
      if (skin.Rarity() != draw.Rarity) continue;
      price = skin.Price();
      lacking += skin.use != SkinUse::None;
    }
    before += uint32_t(draw.Count) * price;
    draw.Count = std::min(draw.Count, lacking);
    now += uint32_t(draw.Count) * price;
  }
  if (now == before) return;
  pack.Cost = pack.Cost * now / before;
  pack.OriginalCost = pack.OriginalCost * now / before;
}

/// A pack of which he has everything is sold out, except for presents, which are credits then.
/// Where what he lacks of a set would cost less one by one, the set is just that, without a
/// discount.
void UpdatePack(CardCosmeticPack& pack, const Wardrobe& wardrobe) {
  const Skins inside = Inside(pack, wardrobe);
  Skins lacking = inside;
  std::erase_if(lacking, [](const Skin& skin) { return skin.use == SkinUse::None; });
  uint32_t oneByOne = 0;
  for (const Skin& skin : lacking) oneByOne += skin.Price();
  if (lacking.empty() && pack.Cost > 0) {
    pack.ShopSlot.Stock = 0;
  } else if (IsSet(pack) && oneByOne < pack.Cost) {
    pack.Cost = pack.OriginalCost = oneByOne;
    pack.DisplayData.ContentIds.clear();
    for (const Skin& skin : lacking) pack.DisplayData.ContentIds.push_back(skin.Id());
    for (CardCosmeticPackDraw& draw : pack.PackDraws) {
      draw.Count = int32_t(std::ranges::count(lacking, draw.Rarity, &Skin::Rarity));
    }
  } else if (!IsSet(pack) && pack.Cost > 0) {
    LeaveOutDoubles(pack, inside);
  }
  pack.IsAvailableForPurchase = pack.ShopSlot.Stock != 0;
}

Shop CosmeticShop(Player& player, const Wardrobe& wardrobe) {
  Shop shop;
  if (const json::value* today = player.Find(kToday)) FromJson(json::serialize(*today), shop);
  const DateTime end = ShopInventoryCosmetics(shop.Packs, shop.Skins).GetClosestRefreshTimeUtc();
  if (end != NextMidnight()) shop = BeginDay(player, wardrobe, shop);
  for (CardCosmeticPack& pack : shop.Packs) UpdatePack(pack, wardrobe);
  for (CardCosmeticSkin& offer : shop.Skins) {
    const auto skin = std::ranges::find(wardrobe.all, offer.CosmeticId, &Skin::Id);
    if (skin != wardrobe.all.end() && skin->use == SkinUse::None) offer.ShopSlot.Stock = 0;
    offer.IsAvailableForPurchase = offer.ShopSlot.Stock != 0;
  }
  player.Set(kToday, json::parse(ToJson(shop)));
  return shop;
}

Shop GetCosmetics(Player& player, const GetShopInventoryCosmeticsRequest& request) {
  Shop shop = CosmeticShop(player, Wardrobe(player));
  const auto isUnwanted = [&](const ShopProduct& offer) {
    return std::ranges::count(request.Positions, offer.ShopSlot.Position) == 0;
  };
  std::erase_if(shop.Packs, isUnwanted);
  std::erase_if(shop.Skins, isUnwanted);
  return shop;
}

/// Whoever has it already gets its worth in credits.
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

/// What he has most use for comes first.
Skins Draw(Skins skins, const CardCosmeticPackDraw& draw, Random& luck) {
  std::erase_if(skins, [&](const Skin& skin) { return skin.Rarity() != draw.Rarity; });
  luck.Shuffle(skins);
  std::ranges::stable_sort(skins, {}, &Skin::use);
  skins.resize(std::min(skins.size(), size_t(draw.Count)));
  return skins;
}

PurchaseShopContentCardCosmeticsResponse Buy(
    Player& player, const PurchaseShopContentCardCosmeticsRequest& request) {
  PurchaseShopContentCardCosmeticsResponse answer;
  answer.ProductId = request.ProductId;
  const Wardrobe wardrobe(player);
  Shop shop = CosmeticShop(player, wardrobe);
  CardCosmeticPack* pack = FindOffer(shop.Packs, request);
  CardCosmeticSkin* skin = FindOffer(shop.Skins, request);
  if (!Sell(player, pack ? static_cast<ShopProduct*>(pack) : skin, answer)) return answer;
  player.Set(kToday, json::parse(ToJson(shop)));

  Skins given;
  if (skin) {
    std::ranges::copy_if(wardrobe.all, std::back_inserter(given),
                         [&](const Skin& each) { return each.Id() == skin->CosmeticId; });
  } else {
    const Skins inside = Inside(*pack, wardrobe);
    for (const CardCosmeticPackDraw& draw : pack->PackDraws) {
      std::ranges::copy(Draw(inside, draw, player.luck), std::back_inserter(given));
    }
  }
  for (const Skin& each : given) answer.PackPurchaseResults.push_back(Unlock(player, *each.info));
  player.Set(wardrobe.own);
  return answer;
}

const Service cosmeticShop{GetCosmetics, Buy};
}  // namespace
}  // namespace server
