/*
 * Plays a customer who visits the cosmetic shop over a week and checks what is offered, at what
 * price and for how long. Customer loads the server's data and builds a player on it; the fixture
 * replaces the clock with its own now, so a test moves to another day by adding to it. Ask
 * connects a receiver, runs the service's handler directly and reads the answer from the text sent
 * back. Visit does that for the shop, and the tests compare the offers with the player's own cards
 * and skins.
 */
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

// The order of the members matters: hall is built on data, and player on data, everybody and hall.
struct Customer {
  Customer(bool isNewcomer, DateTime now) : data("server/data", now) {
    for (const server::DataFile& each : server::Service::Files()) data.Read(each.file, each.answer);
    // Read after all the other files, so that it comes on top of their answers.
    if (isNewcomer) data.Read("newcomer.json");
  }

  server::GameData data;
  const server::Players everybody{};
  server::match::Hall hall{data, DateTime::UtcNow};
  Player player{"", data, everybody, hall};
};

/// A player who comes into the shop every day, from a Monday on.
class CosmeticShopTest : public GameTest {
 protected:
  CosmeticShopTest() {
    // Reads now at each call, so changing it takes effect at once. The clock holds this and is put
    // back in the destructor.
    DateTime::SetClock([this] { return now; });
  }
  ~CosmeticShopTest() override { DateTime::SetClock({}); }

  template <class Answer, class Request>
  Answer Ask(Player& player, const Request& request) {
    Answer answer;
    // The answer has to arrive while the handler runs, because it is returned straight afterwards.
    player.Connect(
        [&](std::string_view, const std::string& text) {
          ReadJson(*JsonDocument(text).Root().Find("command_data"), TypeOf<Answer>(), &answer);
        },
        1);
    (*server::Service::Find(TypeOf<Request>(), false))(player, request);
    return answer;
  }
  Shop Visit(Player& player, std::vector<std::string> places = {"featured", "skin1", "skin2",
                                                                "skin3", "banner1", "banner2"}) {
    return Ask<Shop>(player, GetShopInventoryCosmeticsRequest{.Positions = std::move(places)});
  }

  // Noon on the first day of next week: if Today gives 15, 15 / 7 + 1 is 3, so the visits start on
  // day 21. This is worked out before the constructor's body replaces the clock.
  DateTime now = {(server::Today() / 7 + 1) * server::kWeek.ticks + TimeSpan::FromHours(12).ticks,
                  DateTime::Kind::Utc};
};

TEST_F(CosmeticShopTest, HasSomethingNewForHisFriendsEachDay) {
  for (const bool isNewcomer : {false, true}) {
    Customer customer(isNewcomer, now);
    Player& player = customer.player;
    const auto friends = player.Get<GetClientCardsResponse>().PlayerCards;
    auto wardrobe = player.Get<GetAllCardCosmeticsResponse>();
    std::map<int32_t, CosmeticPlayerInfo> skins;
    for (const auto& [card, ofCard] : wardrobe.Cosmetics->PlayerCardCosmetics) {
      for (const CosmeticPlayerInfo& skin : ofCard) skins[skin.Record.CosmeticId] = skin;
    }
    // A skin is worth offering if its card is among his cards and activated and he doesn't have
    // the skin yet.
    const auto canWear = [&](int32_t id) {
      const auto wearer = friends.find(uint32_t(skins.at(id).Record.CardId));
      return wearer != friends.end() && wearer->second.Activated && !skins.at(id).IsUnlocked;
    };
    // Kept for the whole week, so an Uuid that returns on a later day fails the test.
    std::set<std::string> offers;
    std::string secondSet;
    std::set<std::string> sets, wearable;
    // After seven days now stands on the next Monday, where the newcomer's week begins.
    for (int day = 0; day < 7; ++day, now = now + server::kDay) {
      SCOPED_TRACE(fmt::format("{} on day {}", isNewcomer ? "a newcomer" : "somebody", day));
      const Shop shop = Visit(player);
      // The first visit of a day may store something. Once that is kept, a second visit has to
      // give the same shop without a change.
      player.KeepChanges();
      EXPECT_EQ(ToJson(Visit(player)), ToJson(shop));
      EXPECT_FALSE(player.HasChanges()) << "looking again writes nothing";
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
      // exchange stores today's name and returns yesterday's, so the same set may not come on two
      // days running.
      EXPECT_NE(std::exchange(secondSet, shop.Packs[1].DisplayData.Name),
                shop.Packs[1].DisplayData.Name);
      sets.insert(secondSet);
      // Collects the sets stored under each day's number for this position, leaving out those with
      // nothing for him to wear. Over the week, the sets shown have to be exactly these.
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
    // The unlocked skin counts only once the changed wardrobe is handed back to the player.
    player.Set(wardrobe);
    const Shop after = Visit(player);
    for (size_t i = 0; i < before.Skins.size(); ++i) {
      EXPECT_EQ(after.Skins[i].Uuid, before.Skins[i].Uuid);
      EXPECT_EQ(after.Skins[i].IsAvailableForPurchase, i != 0);
    }
  }
}

TEST_F(CosmeticShopTest, SellsTheLastSkinThatHeLacks) {
  Customer customer(false, now);
  auto wardrobe = customer.player.Get<GetAllCardCosmeticsResponse>();
  for (auto& [card, ofCard] : wardrobe.Cosmetics->PlayerCardCosmetics) {
    // He has every skin but 1472, which has to be offered once and not repeated to fill the other
    // places.
    for (CosmeticPlayerInfo& skin : ofCard) skin.IsUnlocked = skin.Record.CosmeticId != 1472;
  }
  customer.player.Set(wardrobe);
  const Shop shop = Visit(customer.player);
  EXPECT_EQ(std::ranges::count(shop.Skins, 1472, &CardCosmeticSkin::CosmeticId), 1);
}

TEST_F(CosmeticShopTest, PacksLeaveOutWhatHeHas) {
  Customer customer(false, now);
  Player& player = customer.player;
  // He lacks one fancy skin and one very fancy one.
  auto wardrobe = player.Get<GetAllCardCosmeticsResponse>();
  std::set<int32_t> lacking;
  for (auto& [card, ofCard] : wardrobe.Cosmetics->PlayerCardCosmetics) {
    // insert succeeds only for the first skin of each rarity, so that one stays locked and the
    // rest are unlocked.
    for (CosmeticPlayerInfo& skin : ofCard)
      skin.IsUnlocked = !lacking.insert(skin.Record.Rarity).second;
  }
  player.Set(wardrobe);

  const CardCosmeticPack pack = Visit(player, {"default3"}).Packs.at(0);
  // The pack's contents are worth 4 * 150 + 2 * 300 = 1200 and sell for 800. He lacks 150 + 300 =
  // 450, and 450 * 800 / 1200 is 300.
  EXPECT_EQ(pack.Cost, 300u) << "800 for four at 150 and two at 300";
  const auto bought = Ask<PurchaseShopContentCardCosmeticsResponse>(
      player, PurchaseShopContentCardCosmeticsRequest{
                  {.SlotId = pack.ShopSlot.Id, .ProductId = pack.Id, .Uuid = pack.Uuid}});
  EXPECT_EQ(bought.Cost, 300u);
  ASSERT_EQ(bought.PackPurchaseResults.size(), 2u);
  // No overflow: the purchase gave him just the two skins that he lacked.
  for (const auto& each : bought.PackPurchaseResults) EXPECT_EQ(each.PackOverflowCount, 0);
  EXPECT_FALSE(Visit(player, {"default3"}).Packs.at(0).IsAvailableForPurchase);
}
}  // namespace
