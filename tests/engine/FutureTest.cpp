/*
 * Checks the two promises futures make: a result from another thread is delivered when the main
 * thread runs its work, and a future ends once, whether by value, failure or a dropped promise.
 */
#include <thread>

#include "engine/Future.h"

TEST(Future, ResultsFromOtherThreadsArriveOnTheMainThread) {
  MainThread::Claim();
  Promise<int> promise;
  int seen = 0;
  promise.GetFuture().Then([&](const Future<int>& result) { seen = result.Value(); });
  // Joining makes sure that the result is complete, so the 0 below shows that delivery waits for
  // Run.
  std::thread([&] { promise.Complete(7); }).join();
  { Promise<int> dropped = std::move(promise); }  // the result is on its way all the same
  EXPECT_EQ(seen, 0);
  MainThread::Run();
  EXPECT_EQ(seen, 7);
}

TEST(Future, EndsOnceAndCancelsWhenItsPromiseIsDropped) {
  MainThread::Claim();
  // The promise is a temporary and is gone at the end of this statement.
  Future<int> dropped = Promise<int>().GetFuture();
  EXPECT_EQ(dropped.Status(), Outcome::Cancelled);

  Promise<int> promise;
  promise.Fail("no room");
  // Comes too late: the first ending counts.
  promise.Complete(1);
  EXPECT_EQ(promise.GetFuture().Status(), Outcome::Failed);
  EXPECT_EQ(promise.GetFuture().Error(), "no room");
}
