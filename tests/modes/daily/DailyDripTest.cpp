/*
 * Claims the daily present from a test server and checks that it is paid once, whether the player
 * taps repeatedly, the answer is late or the day changes. A claim goes out through the service,
 * and the tests then wait for the present to be marked as claimed, for the reward or for a popup.
 * What the present is depends on the date, so tests move now and fetch it again.
 */
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/rewards/DailyDripService.h"
#include "tests/modes/DayTest.h"

namespace {
using testing::ElementsAre;
using Reply = server::GameServer::Reply;

class DailyDripTest : public DayTest {
 protected:
  DailyDripTest() { Read(); }
  void Read() {
    Hear<DailyDripUpdated>([this] { drip.RequestDailyDrip(); });
  }
  // There must be a present: after a log-out InventoryDailyDrip has none, and this would
  // dereference nothing.
  const ShopInventoryDailyDrip& Present() const { return *drip.InventoryDailyDrip(); }

  DailyDripService& drip = Service<DailyDripService>();
};

TEST_F(DailyDripTest, ThereIsOnePresentADay) {
  const int tavos = Balance(Currency::Tavo);
  EXPECT_FALSE(Present().Claimed);
  drip.ClaimDailyDrip();
  // One tap more while the first is unanswered, and another after the present is marked as
  // claimed. Neither may pay again or count as a failure, hence the single 150 and no popups at
  // the end.
  drip.ClaimDailyDrip();
  ASSERT_TRUE(PlayUntil([this] { return Present().Claimed; }));
  drip.ClaimDailyDrip();
  EXPECT_TRUE(PlayUntil([&] {
    return Service<CurrencyService>().GetCurrencyBalance(Currency::Tavo) == tavos + 150;
  }));
  EXPECT_EQ(Balance(Currency::Tavo), tavos + 150);
  EXPECT_THAT(Collected(), ElementsAre("150 Tavos"));
  EXPECT_TRUE(Asks("ClaimDailyDripRequest"));

  now = now + server::kDay;
  drip.ClaimDailyDrip();  // finds the next one
  // The client still held yesterday's claimed present, so the tap above merely fetched today's. It
  // takes another tap to claim that one.
  ASSERT_TRUE(PlayUntil([this] { return !Present().Claimed; }));
  drip.ClaimDailyDrip();
  EXPECT_TRUE(PlayUntil([this] { return Collected().back() == "12 Tokens"; }));
  EXPECT_TRUE(around.popups.empty());
}

TEST_F(DailyDripTest, WhatComesLateIsNoFailure) {
  // Longer than the client waits for an answer, so the first claim is given up while its answer is
  // still on the way.
  server->delays["ClaimDailyDripRequest"] = TimeSpan::FromSeconds(14);
  drip.ClaimDailyDrip();
  PlayUntil([this] { return Asks("ClaimDailyDripRequest"); });
  Skip(10.1);
  // Possible because the first claim has been given up. The server now has two claims for one
  // present.
  drip.ClaimDailyDrip();
  PlayUntil([this] { return Received("ClaimDailyDripRequest").size() == 2; });
  // More than the whole delay of 14 seconds, so that the second answer falls due as well. Together
  // they may bring one reward and no popup beyond the one for the lost first claim.
  now = now + TimeSpan::FromSeconds(15);
  EXPECT_TRUE(PlayUntil([this] { return Present().Claimed; }));
  Play(0.2);
  EXPECT_THAT(Collected(), ElementsAre("150 Tavos"));
  ASSERT_EQ(around.popups.size(), 1u);
  EXPECT_EQ(around.popups[0]->Title, "Connection Lost");
}

TEST_F(DailyDripTest, ASkinIsNewInTheCollection) {
  // The present six days on is a skin. It has to be read first, since a claim works on the present
  // the client holds.
  now = now + TimeSpan::FromDays(6);
  Read();
  std::vector<int32_t> bought;
  Listen<CosmeticPurchased>(
      [&](const auto& event) { bought.push_back(event.Cosmetic.Record.CosmeticId); });
  drip.ClaimDailyDrip();
  ASSERT_TRUE(PlayUntil([&] { return !bought.empty(); }));
  EXPECT_EQ(Logged("skins_owned_"), 1);
}

TEST_F(DailyDripTest, AFailureIsTold) {
  // The popups are not cleared between rounds, so this is both the number seen so far and the
  // index of the next.
  size_t told = 0;
  for (Reply reply : {Reply::Error, Reply::Failure, Reply::None}) {
    server->replies["ClaimDailyDripRequest"] = reply;
    drip.ClaimDailyDrip();
    // Without a reply, the popup comes once the waiting time has run out, which is skipped here.
    if (reply == Reply::None) Skip(10.1);
    ASSERT_TRUE(PlayUntil([&] { return around.popups.size() == told + 1; }));
    const Popup& popup = *around.popups[told++];
    // Without an answer nobody knows.
    const bool isUnheard = reply == Reply::None;
    EXPECT_EQ(popup.Title, isUnheard ? "Connection Lost" : "Claim Failed");
    EXPECT_THAT(popup.Data.ButtonTexts, ElementsAre(isUnheard ? "OK" : "Bummer!"));
    EXPECT_FALSE(popup.Data.CloseButton);
  }
  server->replies["GetDailyDripRequest"] = Reply::Error;
  drip.RequestDailyDrip();
  EXPECT_TRUE(PlayUntil([this] { return Logged("GetDailyDripResponse failed with error: ") > 0; }));
  server->replies["GetDailyDripRequest"] = Reply::Failure;
  drip.RequestDailyDrip();
  EXPECT_TRUE(PlayUntil([this] { return Logged("failure for request=GetDailyDripRequest") == 1; }));
  // Failed reads leave the present from the last good one in place.
  EXPECT_EQ(Present().Item.Type, "Tavos");
  EXPECT_TRUE(Collected().empty());

  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(drip.IsLoaded());
  EXPECT_FALSE(drip.InventoryDailyDrip());
}
}  // namespace
