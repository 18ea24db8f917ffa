/*
 * Follows coroutine tasks that a component runs: when their steps happen, what they may wait for
 * and what ends them. Actor's tasks append words to the shared string story and its AfterFrame
 * adds a bar, so the order of the text is the order of events. Story() hands the text over and
 * empties it between checks.
 */
#include "engine/Log.h"
#include "engine/scene/World.h"

namespace {
std::string story;

class Actor : public Component {
 public:
  Task Say(std::string word, int frames) {
    for (int i = 0; i < frames; ++i) {
      story += word;
      co_await NextFrame();
    }
    story += word + ".";
  }
  Task AskOther(Ref<Actor> other) {
    story += "ask ";
    co_await other->Say("x", 100);
    story += "went on ";
  }
  Task SwitchOff() {
    GetObject().SetActive(false);
    story += "finished step ";
    // The condition holds already, so "never" stays out of the story only because the task has
    // ended.
    co_await Until([] { return true; });
    story += "never ";
  }
  Task Throw() {
    co_await NextFrame();
    throw std::runtime_error("slipped");
  }
  Task AfterFailure(TaskHandle failing) {
    co_await failing;
    story += "after ";
  }
  Task Sleep(Pause::Clock clock) {
    co_await Pause(1, clock);
    story += "awake ";
  }
  Task Receive(Future<int> future) {
    const Future<int> result = co_await future;
    story += result.Succeeded() ? "got " + std::to_string(result.Value()) : "nothing ";
  }
  Task AtEnd() {
    co_await EndOfFrame();
    story += "end ";
    co_await EndOfFrame();
    story += "next end ";
  }
  void AfterFrame() override { story += "| "; }
};

class TaskTest : public testing::Test {
 protected:
  void SetUp() override { story.clear(); }
  std::string Story() { return std::exchange(story, {}); }

  World world;
  // Declared after world because members are built in order and Object::Create needs the world to
  // be there.
  Actor& actor = Object::Create("actor").Add<Actor>();
};

TEST_F(TaskTest, FirstStepRunsAtOnceAndTheRestFrameByFrame) {
  TaskHandle handle = actor.Run(actor.Say("a", 1));
  EXPECT_EQ(Story(), "a");
  EXPECT_TRUE(handle.Running());
  world.Step(0.1);
  EXPECT_EQ(Story(), "a.| ");
  EXPECT_FALSE(handle.Running());
}

TEST_F(TaskTest, EndsWithItsComponentWhoeverRunsIt) {
  Actor& other = Object::Create("other").Add<Actor>();
  actor.Run(actor.AskOther(other));
  other.SetEnabled(false);
  EXPECT_EQ(Story(), "ask x");
  other.GetObject().Destroy();
  world.Step(0.1);
  // Switching other off silences its AfterFrame, hence a single bar, but its task goes on. Destroy
  // takes effect as this step ends, and the waiting task continues in the next one.
  EXPECT_EQ(Story(), "x| ");
  world.Step(0.1);
  EXPECT_EQ(Story(), "went on | ");
}

TEST_F(TaskTest, DeactivationEndsTasksAfterTheStepUnderWay) {
  TaskHandle bystander = actor.Run(actor.Say("b", 9));
  TaskHandle handle = actor.Run(actor.SwitchOff());
  EXPECT_EQ(Story(), "bfinished step ");
  EXPECT_FALSE(handle.Running());
  EXPECT_FALSE(bystander.Running());
  // On an inactive object not even the first step runs, so no "c" appears in the story.
  EXPECT_FALSE(actor.Run(actor.Say("c", 1)).Running());
  actor.GetObject().SetActive(true);
  world.Step(0.1);
  EXPECT_EQ(Story(), "| ");
}

TEST_F(TaskTest, AnExceptionEndsThatTaskAlone) {
  std::string logged;
  SetLogSink([&](LogLevel, std::string_view line) { logged = line; });
  TaskHandle failing = actor.Run(actor.Throw());
  // Waiting for a task that failed ends like any other wait; the exception isn't passed on to the
  // waiter.
  actor.Run(actor.AfterFailure(failing));
  world.Step(0.1);
  world.Step(0.1);
  SetLogSink({});
  EXPECT_THAT(logged, testing::HasSubstr("slipped"));
  EXPECT_THAT(Story(), testing::HasSubstr("after"));
}

TEST_F(TaskTest, WaitsFollowTheirClock) {
  actor.Run(actor.Sleep(Pause::Clock::Game));
  actor.Run(actor.Sleep(Pause::Clock::Real));
  world.SetTimeScale(0);
  world.Step(1);
  // With a time scale of 0 only the real clock moves, so one of the two sleepers wakes.
  EXPECT_EQ(Story(), "awake | ");
  world.SetTimeScale(1);
  world.Step(1);
  EXPECT_EQ(Story(), "awake | ");
}

TEST_F(TaskTest, FuturesAndTheEndOfTheFrame) {
  Promise<int> promise;
  actor.Run(actor.Receive(promise.GetFuture()));
  promise.Complete(5);
  world.Step(0.1);
  EXPECT_EQ(Story(), "got 5| ");
  actor.Run(actor.AtEnd());
  world.Step(0.1);
  // EndOfFrame comes after the AfterFrame hooks, and waiting for it again from there leads to the
  // end of the next frame.
  EXPECT_EQ(Story(), "| end ");
  world.Step(0.1);
  EXPECT_EQ(Story(), "| next end ");
}
}  // namespace
