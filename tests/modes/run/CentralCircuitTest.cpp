/*
 * Takes a run from its first match to the collected reward and on to the next run, with a test
 * server holding the real state. Results are booked on the server one at a time, and the client's
 * status has to follow before the next. A run that is over blocks new matches until Collect
 * succeeds, which the tests also try against errors and silence. The status rules and the duration
 * format are checked at the end on plain values.
 */
#include "data/currency/CurrencyService.h"
#include "data/modes/CentralCircuitService.h"
#include "data/rewards/RewardService.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/session/ChangeScene.h"
#include "server/services/Modes.h"
#include "tests/progression/ProgressTest.h"

namespace {
using testing::ElementsAre;
using Reply = server::GameServer::Reply;
using State = CentralCircuitStatus::State;

class CentralCircuitTest : public ProgressTest {
 protected:
  CentralCircuitTest() {
    // Keeps each reward as text, such as "20 Tokens", so that both the number of rewards and what
    // they were can be compared.
    Listen<CentralCircuitCollected>([this](const auto& event) {
      collected.push_back(fmt::format("{} {}", event.Reward, event.RewardType));
    });
  }
  /// The client hears of each match when it is over.
  void Play(std::initializer_list<bool> wins) {
    // Marks the run as entered directly in the server's stored status, without a request from the
    // client. This is needed again after a collect, which ends the run.
    auto entered = OnServer().Get<CentralCircuitStatusResponseV3>();
    entered.Status.Entered = true;
    OnServer().Set(entered);
    for (bool won : wins) {
      // Taken anew for each match. Waiting for exactly one more keeps the results apart, so none
      // is booked before the client knows the last.
      const int matches = run.Status().Wins + run.Status().Losses;
      server::CountForModes(
          OnServer(), {.type = GameType::CentralCircuit, .won = won, .tavos = 30, .seconds = 300});
      EXPECT_TRUE(
          PlayUntil([&] { return run.Status().Wins + run.Status().Losses == matches + 1; }));
    }
  }

  CentralCircuitService& run = Service<CentralCircuitService>();
  std::vector<std::string> collected;
};

TEST_F(CentralCircuitTest, ARunIsPlayedPaidOnceAndBegunAnew) {
  EXPECT_EQ(run.Status().CurrentState(), State::NotStarted);
  run.Collect();
  Play({true, false, true, false});
  EXPECT_THAT(collected, testing::IsEmpty()) << "there was none";
  // A reference into the service, used until the end of the test. The later checks rely on it
  // showing the current status after each update.
  const CentralCircuitStatus& status = run.Status();
  EXPECT_EQ(status.CurrentState(), State::InProgress);
  EXPECT_EQ(status.CurrentNode.Name, "Museum of Left Gloves");
  EXPECT_EQ(status.CurrentNodeMapDbRecord.tracks.size(), 4u);
  // Four matches of 300 seconds each.
  EXPECT_EQ(status.RunDurationSeconds, 1200u);
  EXPECT_EQ(status.Score, 400 + 500) << "too slow for more, and losses count at the end";

  // The third loss ends the run; two wins and two losses had left it in progress.
  Play({false});
  EXPECT_EQ(status.CurrentState(), State::Finished);
  const int tokens = Balance(Currency::Token);
  run.Collect();
  // A double tap, which must pay the 20 tokens once.
  run.Collect();
  ASSERT_TRUE(PlayUntil([this] { return !collected.empty(); }));
  EXPECT_TRUE(PlayUntil([&] {
    return Service<CurrencyService>().GetCurrencyBalance(Currency::Token) == tokens + 20;
  }));
  EXPECT_EQ(Balance(Currency::Token), tokens + 20);
  // One request is from the Collect before the run had begun, the other from the double tap, whose
  // second half was not sent.
  EXPECT_EQ(Received("CentralCircuitCollectRequestV3").size(), 2u);
  EXPECT_EQ(status.CurrentState(), State::NotStarted);
  EXPECT_TRUE(PlayUntil([&] { return status.SimulateReward().Amount == 100; })) << "the next one's";

  // The wins count from the beginning again, and playing on adds no second reward.
  Play({true});
  EXPECT_EQ(status.Wins, 1);
  EXPECT_THAT(collected, ElementsAre("20 Tokens"));
}

TEST_F(CentralCircuitTest, AFinishedRunWaitsUntilItIsCollected) {
  Play({true, true, true, true, true});
  auto reason = ChangeSceneReason::Unknown;
  Listen<ChangeSceneCommand>([&](const auto& command) { reason = command.Reason; });
  // Sent past the service, so that it is the server that has to refuse a match while the finished
  // run is uncollected.
  Connection().SendCommand(CentralCircuitPlayRequest{});
  EXPECT_TRUE(PlayUntil([&] { return reason == ChangeSceneReason::FailedToCreateMatch; }));
  EXPECT_FALSE(OnServer().InMatch());

  for (Reply reply : {Reply::Error, Reply::Failure, Reply::None}) {
    server->replies["CentralCircuitCollectRequestV3"] = reply;
    const size_t asked = Received("CentralCircuitCollectRequestV3").size();
    // A tap does nothing until the one before has its answer.
    ASSERT_TRUE(PlayUntil([&] {
      // Looks before it taps, so that no further tap follows once the new request has arrived.
      // Repeating the tap is needed because the request of the round before may still be open.
      if (Received("CentralCircuitCollectRequestV3").size() > asked) return true;
      run.Collect();
      return false;
    }));
  }
  EXPECT_EQ(run.Status().CurrentState(), State::Finished);
  // The last request got no reply and blocks Collect until its time has run out.
  Skip(10.1);
  EXPECT_TRUE(Asks("CentralCircuitStatusRequestV3", 2));  // an error changes nothing
  server->replies.clear();
  run.Collect();
  ASSERT_TRUE(PlayUntil([this] { return !collected.empty(); }));
  EXPECT_THAT(collected, ElementsAre("200 Credits"));

  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(run.IsLoaded());
  EXPECT_EQ(run.Status().MaxWins, 0);
}

TEST(CentralCircuitStatus, IsOverAfterItsWinsOrLosses) {
  // Either limit is enough to finish: five wins, or three losses with four wins. Without an entry
  // the run counts as not started, even with five wins, so that is decided first.
  const struct {
    int wins, losses;
    bool entered;
    State expected;
  } cases[] = {
      {5, 0, false, State::NotStarted}, {4, 2, true, State::InProgress},
      {5, 2, true, State::Finished},    {4, 3, true, State::Finished},
      {0, 0, true, State::InProgress},
  };
  for (const auto& each : cases) {
    const CentralCircuitStatus status{.MaxWins = 5,
                                      .MaxLosses = 3,
                                      .Wins = each.wins,
                                      .Losses = each.losses,
                                      .Entered = each.entered};
    EXPECT_EQ(status.CurrentState(), each.expected) << each.wins << " " << each.losses;
  }
}

TEST(CentralCircuitStatus, DurationsHaveTwoDigitsEach) {
  EXPECT_EQ(CentralCircuitService::FormatRunDuration(0), "00:00:00");
  EXPECT_EQ(CentralCircuitService::FormatRunDuration(3661), "01:01:01");
  // Hours don't wrap into days: 90000 / 3600 = 25. From 100 hours, as with 360000 seconds, the
  // text stops at 99:59:59 to keep its two digits.
  EXPECT_EQ(CentralCircuitService::FormatRunDuration(90000), "25:00:00");
  EXPECT_EQ(CentralCircuitService::FormatRunDuration(360000), "99:59:59");
}
}  // namespace
