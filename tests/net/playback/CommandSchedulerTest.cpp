/*
 * Checks the queue that shows the server's commands one after another, each holding back the next
 * for as long as its duration says. Receive and BeginTurn put commands into the queue, while
 * StartClock dispatches a turn clock past it. Frame moves the time on, and a listener writes every
 * round that is shown into shown, together with its time. The tests then cover what holds the
 * queue (a loading scene, a trailer, a download) and what shortens it: somebody who is behind sees
 * at most the last four seconds in full and the rest at once.
 */
#include "core/scenes/TrailerPlaying.h"
#include "match/board/TurnTracker.h"
#include "net/playback/CommandScheduler.h"
#include "net/playback/Player.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/Turns.h"
#include "protocol/session/SequencedCommand.h"
#include "protocol/session/Session.h"
#include "tests/core/EmptyScenes.h"
#include "tests/net/OfflineTest.h"

namespace {
using testing::ElementsAre;

class CommandSchedulerTest : public OfflineTest {
 protected:
  CommandSchedulerTest() {
    Service<Player>().currentId = kMe;
    Listen<SetRoundNumCommand>([this](const SetRoundNumCommand& command) {
      shown.emplace_back(command.value, world.Time().now);
      // Runs while the command is still being dispatched, so a test can act in the middle of the
      // queue's work.
      if (then) then(command.value);
    });
  }
  void Receive(int round, std::optional<int> duration = {}) {
    AnyCommand command = SetRoundNumCommand{.value = round};
    // Only a wrapped command has a duration, in milliseconds. Without one the round goes in plain
    // and holds back nothing.
    if (duration) command = SequencedCommand{{}, CommandSequenceData{0, *duration}, command};
    scheduler.EnqueueCommand({command, fmt::format("round {}", round), "then"});
  }
  void BeginTurn(PlayerId whose) {
    scheduler.EnqueueCommand(
        {SetMatchPhaseCommand{.Phase = "Turn", .CurrentPlayerId = whose}, "", ""});
  }
  void StartClock() { view.DispatchEvent(SetPlayerTurnTimerCommand{.TimeGrace = 5000}); }
  // Empties the record as it reads it, so each check sees only the rounds since the last one.
  std::vector<int> Shown() {
    std::vector<int> rounds;
    for (const auto& [round, time] : std::exchange(shown, {})) rounds.push_back(round);
    return rounds;
  }

  static constexpr PlayerId kMe = PlayerId::P1, kThem = PlayerId::P0;
  CommandScheduler& scheduler = Service<CommandScheduler>();
  std::vector<std::pair<int, Seconds>> shown;
  std::function<void(int)> then;
};

TEST_F(CommandSchedulerTest, EachCommandWaitsForTheOneBefore) {
  Frame(10);
  Receive(1, 1000);
  Receive(2, 0);
  Receive(3, 500);
  Receive(4);
  EXPECT_THAT(Shown(), ElementsAre(1));
  Frame(0.75);
  EXPECT_TRUE(shown.empty());
  Frame(0.25);
  // Round 1 began at 10 and lasts 1 second, so round 2 comes at 11. It lasts 0, so round 3 comes
  // in the same frame, and its 500 ms put round 4 at 11.5.
  EXPECT_THAT(shown, ElementsAre(std::pair(2, 11.0), std::pair(3, 11.0)));
  Frame(0.5);
  EXPECT_EQ(shown.back(), std::pair(4, 11.5));
  const DateTime noon = DateTime::From({2026, 12, 24, 12, 0, 0});
  DateTime::SetClock([noon] { return noon; });
  // The world's time is 11.5 here, so 12.5 is one second from now and the text shows one second
  // past noon.
  EXPECT_EQ(scheduler.FormatScheduledTime(12.5),
            "12.5 / " + (noon.ToLocal() + TimeSpan::FromSeconds(1)).ToText());
  DateTime::SetClock({});
  // A queue that ended long ago delays nothing.
  Frame(8.5);
  Receive(5);
  EXPECT_EQ(shown.back(), std::pair(5, 20.0));
}

TEST_F(CommandSchedulerTest, AllWaitWhileTheGameIsElsewhere) {
  AssetLoader::BuiltInContent = "build/content";
  auto& presence = Service<PresenceManager>();
  Receive(1, 100);
  Receive(2, 100);
  Receive(3, 5000);
  Receive(4);
  int answers = 0;
  Listen<MatchJoinResponse>([&](const auto&) { ++answers; });
  scheduler.EnqueueCommand({MatchJoinResponse{}, "", ""});
  // No scene comes while the content isn't ready.
  Service<SceneLoader>().LoadScene(SceneLoader::kConnSceneName, {});
  Frame(1);
  EXPECT_THAT(Shown(), ElementsAre(1));
  Service<SceneLoader>().StopLoading();
  // Whoever leaves for another scene leaves the match's commands behind, but no answers.
  then = [&](int round) {
    if (round == 2) presence.Transition(PresenceManager::GameSceneInfo);
  };
  Frame(0.1);
  EXPECT_THAT(Shown(), ElementsAre(2));
  EXPECT_EQ(answers, 0);
  EmptyScenes scenes(view);
  EmptyScenes::Empty(SceneLoader::kGameSceneName);
  presence.Transition(PresenceManager::GameSceneInfo);
  Receive(5);
  ASSERT_TRUE(PlayUntil([this] { return !shown.empty(); }));
  EXPECT_FALSE(presence.IsTransitioning());
  // Rounds 3 and 4 went with the match that was left, and so did the 5 seconds of round 3, which
  // would have delayed round 5. The MatchJoinResponse behind them was kept and is heard once.
  EXPECT_THAT(Shown(), ElementsAre(5));
  EXPECT_EQ(answers, 1);
}

TEST_F(CommandSchedulerTest, AMatchBeginsWhenTheTrailerHasEnded) {
  Frame(10);
  // This flag isn't part of the fixture, so the test has to set it back itself.
  TrailerPlaying = true;
  Receive(1, 1000);
  Receive(2);
  Frame(30);
  Receive(3);
  EXPECT_TRUE(shown.empty());
  TrailerPlaying = false;
  Frame(0.5);
  EXPECT_THAT(Shown(), ElementsAre(1));
  // Round 1 is shown at 40.5, but its second counts from 40, when the trailer was last seen
  // playing. So the others come at 41.
  Frame(0.5);
  EXPECT_THAT(Shown(), ElementsAre(2, 3));
}

TEST_F(CommandSchedulerTest, AMatchWaitsBehindADownload) {
  auto& downloads = Service<AssetLoader>().AssetLoadTracking;
  Frame(10);
  downloads["asap"] = {.Synchronous = true, .CoversScreen = true};
  Receive(1, 1000);
  Receive(2, 10000);
  Receive(3, 3000);
  Receive(4);
  Frame(30);
  EXPECT_TRUE(shown.empty());
  // Whoever comes back to a match may have a clock that runs.
  StartClock();
  Frame(30);
  EXPECT_TRUE(shown.empty());
  downloads.clear();
  Frame(0);
  // Counted from the end of the queue, round 3 keeps its 3 seconds and round 2 gets 1 of its 10,
  // which makes four. Nothing is left for round 1, so both come in this frame.
  EXPECT_THAT(Shown(), ElementsAre(1, 2));
  Frame(1);
  EXPECT_THAT(Shown(), ElementsAre(3));
  Frame(3);
  EXPECT_THAT(Shown(), ElementsAre(4));
}

TEST_F(CommandSchedulerTest, NobodyWatchesThePastWhileHisClockRuns) {
  std::vector<float> clocks;
  Listen<ScheduledCommand<SetPlayerTurnTimerCommand>>([&](const auto& timer) {
    clocks.push_back(timer.TimeLeft(timer->TimeGrace, world.Time().realNow));
  });
  std::vector<int> lengths;
  Listen<ScheduledCommand<SetRoundNumCommand>>(
      [&](const auto& scheduled) { lengths.push_back(scheduled.DurationMs); });
  Frame(10);
  for (int round : {1, 2, 3, 4}) Receive(round, 10000);
  Receive(5, 3000);
  Receive(6);
  // His turn stands behind 43 seconds of rounds, far more than the 5 seconds that StartClock gives
  // him.
  BeginTurn(kMe);
  // One that comes together with its turn takes nothing that is new to everybody.
  StartClock();
  view.DispatchEvent(SetPlayerTurnTimerCommand{.IsPaused = true});
  Frame(1);
  EXPECT_THAT(Shown(), ElementsAre(1));
  world.Step(0, 42);  // he was away
  StartClock();
  Frame(0);
  EXPECT_THAT(Shown(), ElementsAre(2, 3, 4));
  Frame(1);
  EXPECT_THAT(Shown(), ElementsAre(5));
  EXPECT_THAT(clocks, ElementsAre(0));  // the one that stands
  Frame(3);
  EXPECT_THAT(Shown(), ElementsAre(6));
  // The clock is handed on when the queue reaches his turn, 1 + 3 seconds after it came, so 1 of
  // its 5 seconds is left.
  EXPECT_THAT(clocks, ElementsAre(0, 1));  // it has run meanwhile
  // Round 1 was shown before he fell behind and had its full length. Of the rest, round 5 keeps 3
  // seconds, round 4 gets the one that is left of four, and rounds 2 and 3 get none.
  EXPECT_THAT(lengths, ElementsAre(10000, 0, 0, 1000, 3000, 0));
}

TEST_F(CommandSchedulerTest, WhoeverComesBackSeesTheLastOfWhatHeMissed) {
  // What arrives between HearWhatHeMissed and the next heartbeat counts as missed. Outside of
  // that, rounds keep their length even when a clock starts right after them.
  const auto comeBack = [&] {
    scheduler.HearWhatHeMissed();
    for (int round : {1, 2, 3}) Receive(round, 10000);
    view.DispatchEvent(HeartbeatResponse{});
  };
  // Somebody whose board is still loading is told the whole match, whether it is his turn or not.
  AssetLoader::BuiltInContent = "build/content";
  EmptyScenes scenes(view);
  EmptyScenes::Empty(SceneLoader::kGameSceneName);
  auto& presence = Service<PresenceManager>();
  presence.Transition(PresenceManager::GameSceneInfo);
  comeBack();
  ASSERT_TRUE(PlayUntil([&] { return !presence.IsTransitioning(); }));
  // No clock has started, and yet round 3 comes within four seconds: the loading board alone is
  // reason enough to shorten the queue.
  Frame(4);
  EXPECT_THAT(Shown(), ElementsAre(1, 2, 3));
  scheduler.ClearQueue();
  // While others play he has time for all of it.
  comeBack();
  // With no clock running, round 1 takes its full 10 seconds, so 5 of them bring nothing new. The
  // clock then brings the other two at once.
  Frame(5);
  EXPECT_THAT(Shown(), ElementsAre(1));
  StartClock();
  Frame(0);
  EXPECT_THAT(Shown(), ElementsAre(2, 3));
  scheduler.ClearQueue();
  // The clock may have come before the heartbeat.
  StartClock();
  comeBack();
  Frame(0);
  EXPECT_THAT(Shown(), ElementsAre(1, 2, 3));
  // Round 3 was cut from 10 seconds to 4, so the queue is empty after exactly these.
  Frame(4);
  EXPECT_TRUE(scheduler.IsEmpty());
  // What comes from then on is new to everybody.
  for (int round : {4, 5}) Receive(round, 10000);
  view.DispatchEvent(HeartbeatResponse{});
  StartClock();
  Frame(5);
  EXPECT_THAT(Shown(), ElementsAre(4));
}

TEST_F(CommandSchedulerTest, AClockIsHisWhoseTurnItIs) {
  int clocks = 0;
  Listen<ScheduledCommand<SetPlayerTurnTimerCommand>>([&](const auto&) { ++clocks; });
  BeginTurn(kThem);
  // This clock comes in the opponent's turn, 3 seconds before his own, and is too old by then to
  // be taken for his.
  StartClock();
  Frame(3);
  BeginTurn(kMe);
  Frame(0);
  EXPECT_EQ(clocks, 0);
  StartClock();
  EXPECT_EQ(clocks, 1);
  // It may come a little before.
  BeginTurn(kThem);
  StartClock();
  Frame(0.5);
  EXPECT_EQ(clocks, 1);
  // Here the clock is only half a second older than the turn, so it was kept and is handed on as
  // soon as the turn begins.
  BeginTurn(kMe);
  EXPECT_EQ(clocks, 2);
}

TEST_F(CommandSchedulerTest, WhoeverComesBackToAFinishedMatchSeesHowItEnded) {
  // The rounds wait behind a download for the given time before the end of the match arrives. With
  // 0 they come together with it, and then none of them counts as missed.
  const auto play = [&](Seconds hidden) {
    auto& downloads = Service<AssetLoader>().AssetLoadTracking;
    downloads["asap"] = {.Synchronous = true, .CoversScreen = true};
    for (int round : {1, 2, 3}) Receive(round, 10000);
    Frame(hidden);
    downloads.clear();
    scheduler.EnqueueCommand({GameOverCommandV2(), "", ""});
    Frame(0);
  };
  Frame(10);
  play(60);
  // GameOverCommandV2 shortens the queue as a clock would: rounds 1 and 2 get no time and round 3
  // keeps 4 of its 10 seconds.
  EXPECT_THAT(Shown(), ElementsAre(1, 2, 3));
  Frame(3);
  EXPECT_FALSE(scheduler.IsEmpty());
  Frame(1);
  EXPECT_TRUE(scheduler.IsEmpty());
  // A server that tells the last night together with its end takes nothing from it.
  play(0);
  EXPECT_THAT(Shown(), ElementsAre(1));
}

TEST_F(CommandSchedulerTest, TheScheduledFormTellsHowLong) {
  std::vector<std::string> heard;
  Listen<SetRoundNumCommand>([&](const auto&) { heard.push_back("plain"); });
  Listen<ScheduledCommand<SetRoundNumCommand>>([&](const auto& scheduled) {
    heard.push_back(fmt::format("{} for {} s, {}, {}", scheduled->value, scheduled.DurationS(),
                                scheduled.ReceiveOrder, scheduled.Json));
  });
  // Nobody looks into this one, and yet it is heard.
  Listen<ScheduledCommand<SetPlayerTurnCommand>>([&](const auto& scheduled) {
    heard.push_back(fmt::format("turn for {} ms", scheduled.DurationMs));
  });
  Receive(7, 1500);
  // Lets the 1.5 seconds of round 7 pass, or the next command would have to wait for them.
  Frame(2);
  scheduler.EnqueueCommand({SetPlayerTurnCommand{}, "", ""});
  // The plain form is dispatched before the scheduled one, which also carries the text that came
  // with the command.
  EXPECT_THAT(heard, ElementsAre("plain", "7 for 1.5 s, 0, round 7", "turn for 0 ms"));
}

TEST_F(CommandSchedulerTest, IncompleteWrappersAreDroppedAndDelayNothing) {
  // The first wrapper has no sequence data, the second no command, though it claims 9 seconds.
  // Both are logged and dropped, and round 2 doesn't wait for those 9 seconds.
  scheduler.EnqueueCommand({SequencedCommand{{}, {}, SetRoundNumCommand{.value = 1}}, "", ""});
  scheduler.EnqueueCommand({SequencedCommand{{}, CommandSequenceData{0, 9000}, {}}, "", ""});
  scheduler.EnqueueCommand({});
  EXPECT_EQ(Logged("dropped a SequencedCommand"), 2);
  Receive(2);
  EXPECT_THAT(Shown(), ElementsAre(2));
}

TEST_F(CommandSchedulerTest, OldTurnsDontCome) {
  Object& board = Object::Create("board", &container);
  board.Add<TurnTracker>();
  const auto turn = [this] { return Service<TurnTracker>().TurnIndex; };
  // The rows build on each other. A turn of -1 leaves the 3 in place, but 0 replaces it, so a
  // lower number is taken as long as it isn't negative.
  for (const auto& [received, kept] :
       {std::pair(-1, -1), std::pair(3, 3), std::pair(-1, 3), std::pair(0, 0)}) {
    view.DispatchEvent(SetPlayerTurnCommand{.TurnIndex = received});
    EXPECT_EQ(turn(), kept);
  }
  board.Destroy();
  Frame(0.1);
  // Asks view directly, since Service would dereference the null that is expected here.
  EXPECT_EQ(view.GetService<TurnTracker>(), nullptr);
}
}  // namespace
