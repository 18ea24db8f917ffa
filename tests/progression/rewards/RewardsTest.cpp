/*
 * Tests claiming rewards and what the service does with a grant: pay once, show it, and ask the
 * server again for the data it has changed. Claims go through RewardService to the local server,
 * whose replies can be switched off to make one time out; other tests dispatch the answers
 * themselves. Requests are read from `server->received` and pop-ups from `around.popups`, both of
 * which pile up until a test empties them. The last test needs no player, as it checks plain
 * conversions between types, currencies and icons.
 */
#include "data/currency/CurrencyService.h"
#include "data/rewards/RewardService.h"
#include "engine/reflect/Register.h"
#include "tests/progression/ProgressTest.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;

class RewardsTest : public ProgressTest {
 protected:
  // The promised type is "Card" while the granted one is the argument, so the tests notice if the
  // service goes by the promise: "Tavos" must lead to the balance and not to the cards.
  static RewardClaim Granted(const char* type, uint32_t entry = 0) {
    return {.RewardEntryId = entry, .Reward = {.Type = "Card"}, .RewardResult = {.Type = type}};
  }

  RewardService& service = Service<RewardService>();
};

TEST_F(RewardsTest, AChallengesRewardIsClaimedOnce) {
  std::vector<RewardEntry> updated;
  Listen<RewardEntryUpdated>([&](const auto& event) { updated.push_back(event.RewardEntry); });
  const RewardEntry entry{.Id = 70181, .RewardId = 40023};
  const Reward& reward = *service.GetRewardFromCache(entry.RewardId);
  const Currency currency = RewardService::RewardTypeToCurrency(reward.Type);
  const int before = Balance(currency);

  // When the server is silent, whoever shows the entry hears how it stands.
  server->replies["ClaimRewardsRequest"] = server::GameServer::Reply::None;
  service.ClaimReward(entry, {});
  // Long enough for the claim to be given up. The entry is then reported as still unclaimed, along
  // with one pop-up.
  Skip(10.1);
  ASSERT_TRUE(PlayUntil([&] { return !updated.empty(); }));
  EXPECT_FALSE(updated[0].Claimed);
  // Taken out while being counted, so that the check after the next claim sees new pop-ups alone.
  EXPECT_EQ(std::exchange(around.popups, {}).size(), 1u);
  server->replies.clear();
  updated.clear();

  // Asked twice before an answer, but the balance grows by one reward and one tile is shown.
  service.ClaimReward(entry, {});
  service.ClaimReward(entry, {});
  ASSERT_TRUE(PlayUntil([&] { return !updated.empty(); }));
  EXPECT_TRUE(around.popups.empty());
  EXPECT_TRUE(updated[0].Claimed);
  EXPECT_EQ(Balance(currency), before + reward.Amount);
  EXPECT_TRUE(PlayUntil([&] {
    return Service<CurrencyService>().GetCurrencyBalance(currency) == before + reward.Amount;
  }));
  EXPECT_THAT(Collected(), ElementsAre(fmt::format("{} {}", reward.Amount, reward.Type)));

  // The entry has been claimed by now: the player is told of the failure, and the balance stays.
  service.ClaimReward(entry, {});
  ASSERT_TRUE(PlayUntil([&] { return !around.popups.empty(); }));
  EXPECT_EQ(around.popups[0]->Title, "Claim Failed");
  EXPECT_EQ(Balance(currency), before + reward.Amount);
}

TEST_F(RewardsTest, WhatWasGrantedSaysWhatIsReadAgain) {
  // Each row has the grants and the requests expected for them, in order. An unknown type asks for
  // nothing, not even with an entry id. Two currencies share one balance request, and Bytes
  // together with a Card read the cards once.
  const struct {
    std::vector<RewardClaim> claims;
    std::vector<std::string> asked;
  } cases[] = {
      {{}, {}},
      {{Granted("Nonsense", 2147483646)}, {}},
      {{Granted("Tavos"), Granted("Tokens")}, {"PlayerBalanceRequest"}},
      {{Granted("Bytes")}, {"GetClientCardsRequest", "RefreshCardLevelShopRequest"}},
      {{Granted("Bytes"), Granted("Card")},
       {"CheckPlayerMilestonesRequest", "GetClientCardsRequest", "RefreshCardLevelShopRequest",
        "GetShopInventoryCardsRequest"}},
      {{Granted("XP")}, {"CheckPlayerMilestonesRequest", "GetPlayerStatsRequest"}},
      {{Granted("CardLevelMissions")}, {"GetActiveMissionsRequest"}},
      {{Granted("Title", 2147483645)}, {"GetRewardEntryRequest", "GetPlayerTitlesRequest"}},
  };
  const std::set<std::string> known = {
      "PlayerBalanceRequest",         "GetClientCardsRequest",
      "CheckPlayerMilestonesRequest", "GetPlayerStatsRequest",
      "GetRewardEntryRequest",        "GetPlayerTitlesRequest",
      "GetActiveMissionsRequest",     "RefreshCardLevelShopRequest",
      "GetShopInventoryCardsRequest", "GetShopInventoryCosmeticsRequest"};
  size_t shown = 0;
  for (const auto& each : cases) {
    server->received.clear();
    // The journey is asked for last, so once it has arrived the other requests are there to be
    // compared.
    service.ProcessRewardClaims(each.claims);
    // Pros and the journey always, and last.
    ASSERT_TRUE(Asks("GetJourneyDataRequest"));
    EXPECT_TRUE(Asks("GetProfessionalDatabaseRequest"));
    std::vector<std::string> asked;
    for (const auto& message : server->received) {
      // Leaves out requests that the table doesn't speak of, and keeps a repeated one at its first
      // place.
      if (known.contains(message.name) && !std::ranges::count(asked, message.name)) {
        asked.push_back(message.name);
      }
    }
    EXPECT_EQ(asked, each.asked);
    EXPECT_LE(Received("GetClientCardsRequest").size(), 1u);
    // The screen isn't closed between rows, so the tiles add up: 0, 1, 3, 4, 6 and so on. Even the
    // unknown type gets its tile.
    shown += each.claims.size();
    EXPECT_EQ(Collected().size(), shown) << "they join those that he hasn't tapped away";
  }
}

TEST_F(RewardsTest, AClaimWithoutAnAnswerReadsTheBalancesAgain) {
  // Puts reward 5 where the service can look it up, so it knows that the silent claim was about a
  // currency. The player may have been paid although no answer came, hence the new look at the
  // balance.
  view.DispatchEvent(GetRewardsResponse{.Rewards = {{.Id = 5, .Type = "Tavos", .Amount = 10}}});
  server->replies["ClaimRewardsRequest"] = server::GameServer::Reply::None;
  service.ClaimReward({.Id = 1, .RewardId = 5}, {});
  Skip(10.5);
  EXPECT_TRUE(PlayUntil([this] { return !Received("PlayerBalanceRequest").empty(); }));
}

TEST_F(RewardsTest, WhatTheServerGivesUnaskedIsNoAnswerToAClaim) {
  server->replies["ClaimRewardsRequest"] = server::GameServer::Reply::None;
  const auto claim = service.ClaimReward({.Id = 1, .RewardId = 5}, {});
  // Entry 7 isn't the one claimed. Its reward is shown, with amount 0 as Granted() sets none, but
  // the claim stays open until an answer names entry 1.
  view.DispatchEvent(ClaimRewardsResponse{.RewardClaims = {Granted("Tokens", 7)}});
  EXPECT_THAT(Collected(), ElementsAre("0 Tokens"));
  EXPECT_FALSE(claim.Succeeded());
  view.DispatchEvent(ClaimRewardsResponse{.RewardClaims = {Granted("Tavos", 1)}});
  ASSERT_TRUE(claim.Succeeded());
  EXPECT_EQ(claim.Value().Answer.RewardClaims[0].RewardEntryId, 1u);
}

TEST(RewardTypes, HaveCurrenciesAndIcons) {
  // Currencies 1 to 6 must survive the way to a reward type and back. Number 7 has no type and
  // gives an empty text, and a type that is no currency, such as XP, gives Unknown.
  for (int currency = 1; currency <= 6; ++currency) {
    const std::string type = RewardService::CurrencyToRewardType(Currency(currency));
    EXPECT_EQ(RewardService::RewardTypeToCurrency(type), Currency(currency));
  }
  EXPECT_EQ(RewardService::CurrencyToRewardType(Currency(7)), "");
  EXPECT_EQ(RewardService::RewardTypeToCurrency("XP"), Currency::Unknown);
  EXPECT_EQ((Reward{.Type = "Credits"}).GetIconAssetKey(), "CurrencyPremium");
  EXPECT_EQ((Reward{.Type = "XP"}).GetIconAssetKey(), "RewardXP");
  EXPECT_EQ((Reward{.Type = "Bytes"}).GetIconAssetKey(), "");
  // Bytes have no icon of their own, so the key comes from the metadata when it is given there.
  EXPECT_EQ((Reward{.Type = "Bytes", .Metadata = {.AssetKeyArt = "Own"}}).GetIconAssetKey(), "Own");
}
}  // namespace
