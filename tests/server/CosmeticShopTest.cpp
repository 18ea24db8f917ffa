#include "protocol/collection/CardCommands.h"
#include "protocol/collection/CosmeticCommands.h"
#include "protocol/shop/ShopCommands.h"
#include "server/Days.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "tests/core/GameTest.h"

namespace {
using server::Player;
using Shop = GetShopInventoryCosmeticsResponse;

/// Who comes into the shop every day, from a Monday on.
class CosmeticShopTest : public GameTest {
 protected:
  CosmeticShopTest() {
    DateTime::SetClock([this] { return now; });
  }
  ~CosmeticShopTest() override { DateTime::SetClock({}); }

  Shop Visit(Player& player) {
    Shop shop;
    player.Connect(
        [&](const std::string& text) {
          ReadJson(*JsonDocument(text).Root().Find("command_data"), TypeOf<Shop>(), &shop);
        },
        1);
    GetShopInventoryCosmeticsRequest all;
    for (const char* place : {"featured", "skin1", "skin2", "skin3", "banner1", "banner2"}) {
      all.Positions.emplace_back(place);
    }
    (*server::Service::Find(TypeOf<GetShopInventoryCosmeticsRequest>(), false))(player, all);
    return shop;
  }

  DateTime now = {(server::Today() / 7 + 1) * server::kWeek.ticks + TimeSpan::FromHours(12).ticks,
                  DateTime::Kind::Utc};
};

TEST_F(CosmeticShopTest, HasSomethingNewForHisFriendsEachDay) {
  for (const bool isNewcomer : {false, true}) {
    server::GameData data("server/data", now);
    for (const server::DataFile& each : server::Service::Files()) data.Read(each.file, each.answer);
    if (isNewcomer) data.Read("newcomer.json");
    const server::Players everybody;
    server::match::Hall hall(data, DateTime::UtcNow);
    Player player("", data, everybody, hall);
    const auto friends = player.Get<GetClientCardsResponse>().PlayerCards;
    auto wardrobe = player.Get<GetAllCardCosmeticsResponse>();
    std::map<int32_t, CosmeticPlayerInfo> skins;
    for (const auto& [card, ofCard] : wardrobe.Cosmetics->PlayerCardCosmetics) {
      for (const CosmeticPlayerInfo& skin : ofCard) skins[skin.Record.CosmeticId] = skin;
    }
    const auto canWear = [&](int32_t id) {
      const auto wearer = friends.find(uint32_t(skins.at(id).Record.CardId));
      return wearer != friends.end() && wearer->second.Activated && !skins.at(id).IsUnlocked;
    };
    std::set<std::string> offers;
    std::string secondSet;
    std::set<std::string> sets, wearable;
    for (int day = 0; day < 7; ++day, now = now + server::kDay) {
      SCOPED_TRACE(fmt::format("{} on day {}", isNewcomer ? "a newcomer" : "somebody", day));
      const Shop shop = Visit(player);
      ASSERT_EQ(shop.Skins.size(), 4u);
      std::set<int32_t> today;
      for (const CardCosmeticSkin& offer : shop.Skins) {
        EXPECT_TRUE(canWear(offer.CosmeticId)) << offer.DisplayData.Name;
        EXPECT_EQ(int(offer.OriginalCost), skins.at(offer.CosmeticId).PremiumCurrencyCost);
        EXPECT_TRUE(today.insert(offer.CosmeticId).second);
        EXPECT_TRUE(offers.insert(offer.Uuid).second);
      }
      for (const CardCosmeticPack& set : shop.Packs) {
        EXPECT_TRUE(std::ranges::any_of(set.DisplayData.ContentIds, canWear));
        EXPECT_TRUE(offers.insert(set.Uuid).second);
      }
      EXPECT_NE(std::exchange(secondSet, shop.Packs[1].DisplayData.Name),
                shop.Packs[1].DisplayData.Name);
      sets.insert(secondSet);
      for (const CardCosmeticPack& set : player.Get<Shop>(std::to_string(day)).Packs) {
        if (set.ShopSlot.Position == shop.Packs[1].ShopSlot.Position &&
            std::ranges::any_of(set.DisplayData.ContentIds, canWear)) {
          wearable.insert(set.DisplayData.Name);
        }
      }
      EXPECT_EQ(Visit(player).Skins[0].Uuid, shop.Skins[0].Uuid);
    }
    EXPECT_EQ(sets, wearable) << "each comes round";
    // What he gets elsewhere is sold out, all else stays until midnight.
    const Shop before = Visit(player);
    for (auto& [card, ofCard] : wardrobe.Cosmetics->PlayerCardCosmetics) {
      for (CosmeticPlayerInfo& skin : ofCard)
        skin.IsUnlocked |= skin.Record.CosmeticId == before.Skins[0].CosmeticId;
    }
    player.Set(wardrobe);
    const Shop after = Visit(player);
    for (size_t i = 0; i < before.Skins.size(); ++i) {
      EXPECT_EQ(after.Skins[i].Uuid, before.Skins[i].Uuid);
      EXPECT_EQ(after.Skins[i].IsAvailableForPurchase, i != 0);
    }
  }
}
}  // namespace
