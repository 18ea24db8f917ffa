/*
 * Follows the daily challenge across changing dates: attempts, the win and its prize, the streaks
 * and the reset. Results are booked on the server, and the fixture passes such actions to Hear
 * with the update they should cause, so that the checks afterwards see the client's new data. The
 * tests move the shared clock, now, and have to read again before the client notices the other
 * day. The countdown is checked by itself, without a server.
 */
#include "data/modes/DailyChallengeService.h"
#include "data/rewards/RewardService.h"
#include "server/services/Modes.h"
#include "tests/modes/DayTest.h"

namespace {
using testing::ElementsAre;

class DailyChallengeTest : public DayTest {
 protected:
  // The reference to the service is declared last but is bound before this body runs, so Read can
  // use it.
  DailyChallengeTest() { Read(); }
  void Read() {
    Hear<DailyChallengeUpdated>([this] { challenge.Request(); });
  }
  // Doesn't wait for the client. After a bare End, call Read before checking anything; Play does
  // both.
  void End(bool won) {
    constexpr uint32_t kMondaysPrize = 40011;
    server::CountForModes(
        OnServer(), {.type = GameType::DailyChallenge, .won = won, .rewardId = kMondaysPrize});
  }
  void Play(bool won) {
    Hear<DailyChallengeUpdated>([&] { End(won); });
  }
  // In this order: attempts today, current streak, highest streak, wins in all.
  std::vector<int> Told() const {
    const DailyChallengePlayerData& data = challenge.Data();
    return {data.Attempts, data.CurrentStreak, data.HighestStreak, data.LifetimeWins};
  }

  DailyChallengeService& challenge = Service<DailyChallengeService>();
};

TEST_F(DailyChallengeTest, AttemptsCountUntilTheWinThatPaysOnce) {
  EXPECT_EQ(challenge.NextReset() - now, TimeSpan::FromHours(12));
  Play(false);
  EXPECT_FALSE(challenge.Completed());
  EXPECT_FALSE(challenge.Data().RewardEntry.Granted());
  Play(true);
  End(true);  // for nothing but the fun of it
  Read();
  EXPECT_TRUE(challenge.Completed());
  // A loss and a win make two attempts, and the wins go from 31 to 32. The extra win after it
  // changes none of the four.
  EXPECT_THAT(Told(), ElementsAre(2, 1, 11, 32));
  // The bars add up to the 32 wins: 12 + 10 + 5 + 3 + 1 + 1. Today's belongs to the second, as it
  // took two attempts.
  EXPECT_THAT(challenge.CompletionsByAttempts(), ElementsAre(12, 10, 5, 3, 1, 1));

  // Monday's prize is 15 tokens.
  const int tokens = Balance(Currency::Token);
  const RewardEntry entry = challenge.Data().RewardEntry;
  Service<RewardService>().ClaimReward(entry, {});
  ASSERT_TRUE(PlayUntil([this] { return !Collected().empty(); }));
  // Claims the same entry again. Waiting for the popup makes sure that this claim has been dealt
  // with before the balance is compared.
  Service<RewardService>().ClaimReward(entry, {});
  ASSERT_TRUE(PlayUntil([this] { return !around.popups.empty(); }));
  EXPECT_EQ(Balance(Currency::Token), tokens + 15);

  now = now + server::kDay;
  Read();
  EXPECT_FALSE(challenge.Completed());
  EXPECT_FALSE(challenge.Data().RewardEntry.Granted());
  // A new day sets the attempts to 0 but keeps the streak, since the day before was won.
  EXPECT_THAT(Told(), ElementsAre(0, 1, 11, 32));
  Play(true);
  EXPECT_THAT(Told(), ElementsAre(1, 2, 11, 33));
  EXPECT_NE(challenge.Data().RewardEntry.Id, entry.Id);
  // Two days on, one day has passed without a win: the current streak drops to 0, while the
  // highest streak and the total stay.
  now = now + server::kDay + server::kDay;
  Read();
  EXPECT_THAT(Told(), ElementsAre(0, 0, 11, 33)) << "a day without";
}

TEST_F(DailyChallengeTest, ADateThatIsWrongForAWhileTakesNothingAway) {
  Play(true);
  const DateTime monday = now;
  // Covers the next day, a missed day, more than a year and a date in the past. Reading on a wrong
  // date must not store the lost streak, or it would still be gone when the clock is back on
  // Monday.
  for (int days : {1, 2, 400, -3}) {
    now = monday + TimeSpan::FromDays(days);
    Read();
    EXPECT_FALSE(challenge.Completed());
    now = monday;
    Read();
    EXPECT_TRUE(challenge.Completed());
    EXPECT_THAT(Told(), ElementsAre(1, 1, 11, 32)) << days;
  }
}

TEST_F(DailyChallengeTest, KeepsWhatItHasUntilTheLogOut) {
  server->replies["DailyChallengesDetailsReq"] = server::GameServer::Reply::Error;
  challenge.Request();
  EXPECT_TRUE(PlayUntil([this] { return Logged("came without data") == 1; }));
  EXPECT_EQ(challenge.Data().LifetimeWins, 31);
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(challenge.IsLoaded());
  EXPECT_EQ(challenge.NextReset(), DateTime());
  EXPECT_EQ(challenge.Data().LifetimeWins, 0);
}

TEST_F(DailyChallengeTest, SixAttemptsAndMoreAreOneBar) {
  // Keys are an N and the number of attempts. N6, N7 and N9 share the last bar: 2 + 1 + 4 = 7. The
  // keys of the last row and N0 are dropped; were N02 read as 2, the second bar would be 11
  // instead of 3.
  const std::map<std::string, int32_t> byAttempts = {
      {"N2", 3},  {"N7", 1}, {"N6", 2},    {"N9", 4},  {"N0", 5},
      {"N-1", 5}, {"N", 5},  {"often", 5}, {"N3x", 5}, {"N02", 8}};
  view.DispatchEvent(DailyChallengesDetailsRes{
      .Data = DailyChallengePlayerData{.CompletionsByAttempts = byAttempts}});
  EXPECT_THAT(challenge.CompletionsByAttempts(), ElementsAre(0, 3, 0, 0, 0, 7));
}

TEST(DailyChallenge, TheCountdownRoundsMinutesUp) {
  // The texts fit whole minutes plus one, so an exact 5 minutes gives 6m. The extra minute carries
  // over: 59 minutes 30 seconds become 1h 0m, and 23:59:59 becomes a day. With no time left the
  // text is empty.
  const struct {
    int hours, minutes, seconds;
    const char* text;
  } cases[] = {
      {2, 10, 5, "2h 11m"}, {2, 59, 30, "3h 0m"}, {0, 59, 30, "1h 0m"}, {23, 59, 59, "1d 0h 0m"},
      {0, 5, 0, "6m"},      {0, 0, 30, "1m"},     {0, 0, 0, ""},        {0, -5, 0, ""},
  };
  for (const auto& [hours, minutes, seconds, text] : cases) {
    const TimeSpan left = TimeSpan::FromHours(hours) + TimeSpan::FromMinutes(minutes) +
                          TimeSpan::FromSeconds(seconds);
    EXPECT_EQ(DailyChallengeService::FormatTimeLeft(left), text);
  }
}
}  // namespace
