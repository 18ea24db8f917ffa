#include <latch>

#include "engine/assets/Workers.h"

TEST(WorkersTest, TheirEndCancelsWhatHasNotBegun) {
  MainThread::Claim();
  auto workers = std::make_shared<Workers>(1);
  std::latch begun(1), ending(1);
  workers->Run([&] {
    begun.count_down();
    ending.wait();
  });
  begun.wait();
  // A job that leads back to its workers keeps nobody alive.
  const Future<int> waiting = workers->Run([workers] { return workers->Threads(); });
  std::thread end([&] { workers->End(); });
  while (!waiting.Ended()) MainThread::Run();
  ending.count_down();
  end.join();
  EXPECT_FALSE(waiting.Succeeded());
  EXPECT_TRUE(workers->Run([] {}).Ended());  // neither does what comes later
  EXPECT_EQ(workers.use_count(), 1);
}
