/*
 * Plays a client against a test server through challenges that cost something to enter, from entry
 * over results and reset to the rewards. No match is really played: CountForModes books a result
 * on the server, and the fixture runs the game until the client has received it. Waiting matters
 * because requests and updates travel between the two, so a status read straight after a call may
 * still be the old one. The last two tests work on plain values, without server or fixture.
 */
#include "data/currency/CurrencyService.h"
#include "data/modes/PvpChallengeService.h"
#include "data/rewards/RewardService.h"
#include "server/services/Modes.h"
#include "tests/progression/ProgressTest.h"

namespace {
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Reply = server::GameServer::Reply;

class PvpChallengesTest : public ProgressTest {
 protected:
  PvpChallengesTest() {
    Listen<PvpChallengeUpdated>([this](const auto& event) { updated.push_back(event.Id); });
  }
  // Dereferences the lookup unchecked, so the challenge must be in the service's list. After a
  // log-out GetPvpChallenge returns null, and this must not be called.
  const PvpChallengeStatus& Status(uint32_t id) const {
    return service.GetPvpChallenge(id)->Status;
  }
  /// Waits until the client has heard of it.
  void Play(uint32_t id, bool won) {
    // Cleared first, or an update from earlier would end the wait before this result has reached
    // the client.
    updated.clear();
    server::CountForModes(OnServer(),
                          {.type = GameType::PvpChallenge, .won = won, .challengeId = id});
    ASSERT_TRUE(PlayUntil([this] { return !updated.empty(); }));
  }

  PvpChallengeService& service = Service<PvpChallengeService>();
  /// He has tapped ENTER, and didn't get in.
  void FailToEnter(uint32_t id) {
    bool failed = false;
    // The reply converts to false when the entry was refused or could not be made, which is what
    // the wait looks for.
    service.EnterChallenge(id).Then(view, [&](const auto& reply) { failed = !reply; });
    ASSERT_TRUE(PlayUntil([&] { return failed; }));
  }

  std::vector<uint32_t> updated;
};

TEST_F(PvpChallengesTest, EachEntryIsPaidOnce) {
  const int credits = Balance(Currency::Premium);
  service.EnterChallenge(3);
  // A second tap before the first has its answer. The balance below falls by a single fee of 40,
  // and the start is logged once.
  service.EnterChallenge(3);
  ASSERT_TRUE(PlayUntil([this] { return !updated.empty(); }));
  EXPECT_TRUE(Status(3).PaidToEnter);
  EXPECT_TRUE(PlayUntil([&] {
    return Service<CurrencyService>().GetCurrencyBalance(Currency::Premium) == credits - 40;
  }));
  EXPECT_TRUE(Asks("EnterPvpChallengeRequest"));
  EXPECT_EQ(Logged("turbo_draft_start"), 1);

  // One loss completes challenge 3. The reset then takes back the losses and the paid entry but
  // keeps the completion count at 1.
  Play(3, false);
  EXPECT_EQ(Logged("turbo_draft_end"), 1);
  EXPECT_TRUE(service.GetPvpChallenge(3)->IsCompleted());
  service.ResetChallenge(3);
  ASSERT_TRUE(PlayUntil([this] { return !Status(3).PaidToEnter; }));
  EXPECT_EQ(Status(3).Losses, 0u);
  EXPECT_EQ(Status(3).Completed, 1u);
  service.EnterChallenge(3);
  ASSERT_TRUE(PlayUntil([this] { return Status(3).PaidToEnter; }));
  // Two entries of 40 each have been paid by now, one before the reset and one after it.
  EXPECT_EQ(Balance(Currency::Premium), credits - 80);
}

TEST_F(PvpChallengesTest, WinsEarnRewardsThatAreCollectedBeforeTheNextEntry) {
  // One win is played here but three are expected below, so the player begins this test with two.
  Play(1, true);
  Play(1, false);
  Play(1, false);
  EXPECT_EQ(Status(1).Wins, 3u);
  EXPECT_TRUE(service.GetPvpChallenge(1)->IsCompleted());
  // Refused while rewards are unclaimed; the log line is the sign of it. The same call succeeds
  // further down, after the claim.
  service.ResetChallenge(1);
  EXPECT_TRUE(PlayUntil([this] { return Logged("There are rewards to collect.") == 1; }));

  std::vector<RewardEntry> entries;
  for (const auto& [wins, entry] : Status(1).RewardEntries) {
    // The entries are keyed by the wins that earn them. Those claimed earlier are left out, so
    // that two remain to be claimed together.
    if (!entry.Claimed) entries.push_back(entry);
  }
  ASSERT_EQ(entries.size(), 2u);
  Service<RewardService>().ClaimRewards(entries, {});
  ASSERT_TRUE(PlayUntil([this] { return !Status(1).HasClaimableRewards(); }));
  EXPECT_TRUE(Asks("GetActivePvpChallengesRequest"));
  EXPECT_THAT(Collected(), ElementsAre("10 Tokens", "25 Tokens"));
  view.DispatchEvent(RewardsClaimed{{{.RewardEntryId = 70181}}});
  // The fixture's own Play(id, won) hides the inherited one, which therefore has to be named with
  // its class.
  OnlineTest::Play(0.1);
  EXPECT_TRUE(Asks("GetActivePvpChallengesRequest"));

  // The free entry has been used.
  service.ResetChallenge(1);
  ASSERT_TRUE(PlayUntil([this] { return !Status(1).PaidToEnter; }));
  // Read after the reset and before the entry, so that the difference is the entry fee of 15
  // tokens alone.
  const int tokens = Balance(Currency::Token);
  service.EnterChallenge(1);
  ASSERT_TRUE(PlayUntil([this] { return Status(1).PaidToEnter; }));
  EXPECT_EQ(Balance(Currency::Token), tokens - 15);
}

TEST_F(PvpChallengesTest, WhoeverDoesNotGetInStaysOutside) {
  int lists = 0;
  Listen<PvpChallengesReceived>([&](const auto&) { ++lists; });
  const int credits = Balance(Currency::Premium);
  // Leaves 39 credits, one less than the fee of 40, so that the attempt fails even when the server
  // replies normally.
  server::Pay(OnServer(), Currency::Premium, credits - 39);
  for (Reply reply : {Reply::Normal, Reply::Error, Reply::Failure}) {
    server->replies["EnterPvpChallengeRequest"] = reply;
    FailToEnter(3);
  }
  // Three failed attempts bring three new lists and three popups, one of each per attempt.
  EXPECT_TRUE(PlayUntil([&] { return lists == 3; }));
  ASSERT_EQ(around.popups.size(), 3u);
  EXPECT_THAT(around.popups.back()->Data.BodyText, HasSubstr("You don't have enough"));
  EXPECT_EQ(Service<CurrencyService>().GetCurrencyBalance(Currency::Premium), 39);
  EXPECT_FALSE(Status(3).PaidToEnter);
  EXPECT_THAT(updated, IsEmpty());

  server->replies["EnterPvpChallengeRequest"] = Reply::None;
  // This request is still without an answer when the player logs out, and the log-out has to empty
  // the service all the same.
  service.EnterChallenge(3);
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(service.IsLoaded());
  EXPECT_EQ(service.GetPvpChallenge(3), nullptr);
  // With nothing loaded and a server that doesn't answer, the attempt must still end as a failure
  // instead of staying open.
  FailToEnter(3);
}

TEST(PvpChallenge, OpenOnesStandFirst) {
  std::vector<PvpChallenge> challenges = {
      {.Id = 3}, {.Id = 9, .Status = {.Unlocked = true}}, {.Id = 4, .Status = {.Unlocked = true}}};
  // A negative CompareTo means that a stands before b. Unlocked challenges come first and equals
  // are ordered by Id, so 3 is last in spite of the smallest Id.
  std::ranges::sort(challenges, [](const auto& a, const auto& b) { return a.CompareTo(b) < 0; });
  std::vector<uint32_t> ids;
  for (const PvpChallenge& each : challenges) ids.push_back(each.Id);
  EXPECT_THAT(ids, ElementsAre(4, 9, 3));
}

TEST(PvpChallenge, RewardsCanBeClaimedOnceTheyAreGranted) {
  // Puts the entry into a status as its sole reward, at two wins. RewardId 0 means that nothing
  // has been granted yet, so there is nothing to claim.
  const auto canClaim = [](RewardEntry entry) {
    return PvpChallengeStatus{.RewardEntries = {{2, entry}}}.HasClaimableRewards();
  };
  EXPECT_TRUE(canClaim({.Id = 1, .RewardId = 2}));
  EXPECT_FALSE(canClaim({.Id = 1, .RewardId = 0}));
  EXPECT_FALSE(canClaim({.Id = 1, .RewardId = 2, .Claimed = true}));
  EXPECT_FALSE(PvpChallengeStatus().HasClaimableRewards());
}
}  // namespace
