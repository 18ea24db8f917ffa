/*
 * Lets the sequence manager play short presentations and reads the order of their beginnings and
 * ends from a shared list. A sequence starts at once if nothing is running and otherwise waits its
 * turn; the tag decides who comes next.
 */
#include "core/scenes/SequenceManager.h"
#include "protocol/session/ConnectionEvents.h"
#include "tests/core/GameTest.h"

namespace {
using testing::ElementsAre;

/// A screen whose presentations take a frame.
struct Presenter : Component {
  // Writes its name before and after the frame, so that overlapping or broken-off presentations
  // show in the list.
  Task Show(std::string name) {
    shown.push_back(name);
    co_await NextFrame();
    shown.push_back(name + " ends");
  }
  Task Fail() {
    co_await NextFrame();
    throw std::runtime_error("no card to show");
  }
  /// Something more is won on the way.
  Task ShowAndEnqueue() {
    // The cards are queued first but wait: the second pack has the tag that is running, and goes
    // ahead of them.
    shown.push_back("pack");
    auto* sequences = GetService<SequenceManager>();
    sequences->EnqueueSequence(Show("cards"), SequenceTag::CardRewards);
    sequences->EnqueueSequence(Show("second pack"), SequenceTag::CardPackOpen);
    co_await NextFrame();
  }
  // Static, so that it can still be read when a presenter is destroyed; the fixture empties it for
  // each test.
  static inline std::vector<std::string> shown;
};

class SequenceManagerTest : public GameTest {
 protected:
  SequenceManagerTest() { Presenter::shown.clear(); }
  void Frames(int count) {
    while (count--) Frame();
  }
  Presenter& screen = Object::Create("screen", &container).Add<Presenter>();
  SequenceManager& sequences = Service<SequenceManager>();
};

TEST_F(SequenceManagerTest, ShowsOneAfterAnotherTheRunningTagFirst) {
  sequences.EnqueueSequence(screen.ShowAndEnqueue(), SequenceTag::CardPackOpen);
  sequences.EnqueueSequence(screen.Show("pro"), SequenceTag::ProRewards);
  // The first sequence began inside the call that queued it, before a frame had passed.
  EXPECT_THAT(Presenter::shown, ElementsAre("pack"));
  Frames(10);
  EXPECT_THAT(Presenter::shown, ElementsAre("pack", "second pack", "second pack ends", "cards",
                                            "cards ends", "pro", "pro ends"));
}

TEST_F(SequenceManagerTest, GoesOnAfterOneThatFailsOrHasLostItsScreen) {
  Presenter& other = Object::Create("other", &container).Add<Presenter>();
  for (int i = 0; i < 2; ++i) {
    sequences.EnqueueSequence(screen.Fail(), SequenceTag::CardRewards);
  }
  sequences.EnqueueSequence(other.Show("of a closed screen"), SequenceTag::CardRewards);
  sequences.EnqueueSequence(screen.Show("next"), SequenceTag::CardRewards);
  // Its sequence is still waiting at this point. It must be passed over without a trace, and the
  // queue must go on.
  other.GetObject().Destroy();
  Frames(10);
  EXPECT_EQ(Logged("no card to show"), 2);
  EXPECT_THAT(Presenter::shown, ElementsAre("next", "next ends"));
}

TEST_F(SequenceManagerTest, LoggingOutDropsAll) {
  for (const char* name : {"first", "second"}) {
    sequences.EnqueueSequence(screen.Show(name), SequenceTag::CardRewards);
  }
  Service<GameEventDispatcher>().Dispatch(PlayerLogOut{});
  Frames(5);
  // The first one had begun but doesn't get to its end, and the second doesn't start at all.
  EXPECT_THAT(Presenter::shown, ElementsAre("first"));
  sequences.EnqueueSequence(screen.Show("of the next player"), SequenceTag::ProRewards);
  // Begins at once, so the dropped sequence no longer blocks the queue.
  EXPECT_THAT(Presenter::shown, ElementsAre("first", "of the next player"));
}
}  // namespace
