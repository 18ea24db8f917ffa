/*
 * Checks how the cosmetic service turns the server's answers into events, unseen skins and the
 * look a card wears. The offline tests hand it finished answers through the view, so the result
 * can be read at once. The online test sends real requests to a test server, whose answers come in
 * while the game is being played on. Both rely on the service comparing a new list with what it
 * knew before, so the order of the lists within a test matters.
 */
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/filters/Filter.h"
#include "protocol/session/ConnectionEvents.h"
#include "tests/net/OfflineTest.h"
#include "tests/net/OnlineTest.h"

namespace {
using testing::ElementsAre;

class CosmeticDatabaseTest : public OfflineTest {
 protected:
  // Listening starts before a test can call Tell(), so the first list would be caught too if it
  // were wrongly announced.
  CosmeticDatabaseTest() {
    Listen<CosmeticPurchased>(
        [this](const auto& event) { bought.push_back(event.Cosmetic.Record.CosmeticId); });
  }
  /// Skins 71 to 74 of card 7, of which the player owns these.
  void Tell(const std::vector<int32_t>& owned, std::vector<int32_t> worn = {}, int32_t price = 0) {
    CardCosmeticDatabase database{.GlobalCardCosmetics = std::move(worn)};
    // All four skins are sent whatever the player owns; ownership is just the flag. Tell({71, 73})
    // sends 71 and 73 unlocked, 72 and 74 locked.
    for (int32_t id = 71; id <= 74; ++id) {
      database.PlayerCardCosmetics[7].push_back(
          {.Record = {.CosmeticId = id, .CardId = 7, .MaxFragments = 5},
           .IsUnlocked = std::ranges::count(owned, id) != 0,
           .PremiumCurrencyCost = price});
    }
    view.DispatchEvent(GetAllCardCosmeticsResponse{.Cosmetics = database});
  }

  CosmeticDatabaseService& skins = Service<CosmeticDatabaseService>();
  std::vector<int32_t> bought;
};

TEST_F(CosmeticDatabaseTest, AnnouncesOnlyWhatThePlayerDidNotOwnBefore) {
  Tell({71});
  EXPECT_TRUE(bought.empty());
  // The first list is the starting point. 73 is unlocked in this one and wasn't in that, while 71
  // was there already and isn't announced again.
  Tell({71, 73}, {}, 100);
  EXPECT_THAT(bought, ElementsAre(73));
  view.DispatchEvent(GetAllCardCosmeticsResponse{});
  EXPECT_TRUE(skins.IsLoaded());
}

TEST_F(CosmeticDatabaseTest, WhatCameWhileTheGameWasClosedIsNew) {
  Tell({71, 72});
  EXPECT_TRUE(skins.LoadUnseenCosmetics().empty()) << "he is here for the first time";
  // What the player owned must outlive Unload(), or 74 couldn't be told from 71 and 72. It becomes
  // unseen but isn't reported as a purchase.
  skins.Unload();
  Tell({71, 72, 74});
  EXPECT_THAT(skins.LoadUnseenCosmetics(), ElementsAre(74));
  EXPECT_TRUE(bought.empty());
}

TEST_F(CosmeticDatabaseTest, ACardWearsOneSkinOrItsOwnLook) {
  Tell({71, 72}, {72});
  EXPECT_EQ(skins.GetGloballyEquippedCosmeticForCard(7).Record.CosmeticId, 72);
  const auto isWorn = [this](int32_t id) {
    return FilterValueOf(skins.GetCosmeticById(id), FilterType::CosmeticEquipped, skins);
  };
  EXPECT_TRUE(isWorn(72).As<bool>());
  EXPECT_FALSE(isWorn(71).As<bool>());
  EXPECT_EQ(FilterValueOf(skins.GetCosmeticById(71), FilterType::Set, skins).As<int>(), -1);

  // Two worn skins for one card contradict each other, so neither wins and card 7 gets its default
  // look. Card 8 has no skins at all and gets a default made out to its own id.
  Tell({71, 72}, {71, 72});
  for (int32_t card : {7, 8}) {
    const CosmeticPlayerInfo own = skins.GetGloballyEquippedCosmeticForCard(card);
    EXPECT_TRUE(own.Record.IsDefault() && own.IsUnlocked);
    EXPECT_EQ(own.Record.CardId, card);
  }
  EXPECT_EQ(Logged("Found 2 that appear to be equipped for card 7"), 1);
}

TEST_F(CosmeticDatabaseTest, NewSkinsAreUnseenUntilThePlayerLooksOrWearsThem) {
  std::vector<int32_t> unseen;
  Listen<UnseenCosmeticsUpdated>([&](const auto& event) { unseen = event.UnseenCosmetics; });
  // Nobody knows yet how many there were.
  skins.AddNewCosmetics({73});
  EXPECT_EQ(Logged("skins_owned_"), 0);

  Tell({71});
  skins.AddNewCosmetics({74, 73, 72});
  // 73 from before the load is still in front, and the new ones follow in the order given. The
  // second 73 isn't merged here.
  EXPECT_THAT(unseen, ElementsAre(73, 74, 73, 72));
  std::vector<std::string> counts;
  for (const std::string& line : log) {
    // "skins_owned_" has 12 characters, so 13 take in one digit of the count.
    if (const size_t at = line.find("skins_owned_"); at != line.npos)
      counts.push_back(line.substr(at, 13));
  }
  // The player owned one skin and got three, so the count goes from 1 to 4. Each number passed is
  // logged, the highest first.
  EXPECT_THAT(counts, ElementsAre("skins_owned_4", "skins_owned_3", "skins_owned_2"));

  // Dismissing 74 also leaves a single 73 of the two.
  skins.DismissUnseenCosmetics({74});
  EXPECT_THAT(unseen, ElementsAre(73, 72));
  // An answer with an error changes nothing, even though it lists an equipped skin.
  view.DispatchEvent(EquipGlobalCosmeticResponse{.Error = "no", .EquippedCosmetics = {72}});
  EXPECT_TRUE(skins.GetAllGlobalCosmetics().empty());
  view.DispatchEvent(EquipGlobalCosmeticResponse{.EquippedCosmetics = {72}});
  EXPECT_THAT(skins.GetAllGlobalCosmetics(), ElementsAre(72));
  // Wearing 72 counts as having seen it, so it leaves the unseen ones.
  EXPECT_THAT(skins.LoadUnseenCosmetics(), ElementsAre(73));
  EXPECT_EQ(Logged("cosmetic_equipped_1"), 1);
  EXPECT_EQ(Logged("cosmetic_equipped_2"), 0);
}

class CosmeticActionsTest : public OnlineTest {};

TEST_F(CosmeticActionsTest, ASkinIsBoughtOnceAndWorn) {
  constexpr int32_t kSeaUrchin = 12;
  auto& skins = Service<CosmeticDatabaseService>();
  auto& balances = Service<CurrencyService>();
  int bought = 0, failed = 0;
  Listen<CosmeticPurchased>([&](const auto& event) {
    EXPECT_TRUE(event.Cosmetic.IsUnlocked);
    ++bought;
  });
  const auto buy = [&](int32_t id) { skins.PurchaseCosmetic(id, [&] { ++failed; }); };
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  skins.Load();
  balances.Load();
  ASSERT_TRUE(PlayUntil([&] { return skins.IsLoaded() && balances.IsLoaded(); }));

  const int32_t credits = balances.PremiumBalance();
  // No time passes between the two calls, so the second comes before any answer. The price of 300
  // must be paid once.
  buy(kSeaUrchin);
  buy(kSeaUrchin);
  ASSERT_TRUE(PlayUntil([&] { return balances.PremiumBalance() == credits - 300; }));
  EXPECT_EQ(bought, 1);
  EXPECT_TRUE(skins.GetCosmeticById(kSeaUrchin).IsUnlocked);

  // A card wears what was chosen last at once, and its old look again when the server refuses.
  using Reply = server::GameServer::Reply;
  const auto worn = [&] { return skins.GetGloballyEquippedCosmeticForCard(1).Record.CosmeticId; };
  skins.EquipGlobalCosmetic(1, 0);
  skins.EquipGlobalCosmetic(1, kSeaUrchin);
  EXPECT_EQ(worn(), kSeaUrchin);
  // Both answers arrive in this second. The one for the default look must not undo the later
  // choice.
  Play(1);
  EXPECT_EQ(worn(), kSeaUrchin);
  server->replies["EquipGlobalCosmeticRequest"] = Reply::Error;
  skins.EquipGlobalCosmetic(1, 0);
  EXPECT_EQ(worn(), 0);
  EXPECT_TRUE(PlayUntil([&] { return worn() == kSeaUrchin; }));

  // What was still unanswered at the log-out is nothing to the next player.
  server->replies["EquipGlobalCosmeticRequest"] = Reply::None;
  skins.EquipGlobalCosmetic(1, 0);
  skins.Unload();
  view.DispatchEvent(PlayerLogOut{});
  skins.Request();
  ASSERT_TRUE(PlayUntil([&] { return skins.IsLoaded(); }));
  EXPECT_EQ(worn(), kSeaUrchin);

  // Whether the server handles the request itself, refuses it or stays silent, the caller's
  // failure callback has to run exactly once. Silence needs the clock moved on until the wait for
  // an answer is over.
  for (const Reply reply : {Reply::Normal, Reply::Failure, Reply::None}) {
    server->replies["PurchaseCosmeticRequest"] = reply;
    failed = 0;
    buy(kSeaUrchin);  // he has it
    if (reply == Reply::None) Skip(10.5);
    EXPECT_TRUE(PlayUntil([&] { return failed == 1; })) << int(reply);
  }
  EXPECT_EQ(bought, 1);
}
}  // namespace
