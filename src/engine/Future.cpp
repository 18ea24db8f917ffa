/*
 * Keeps the queue through which other threads hand work to the main one, and the count of jobs
 * still under way. One mutex guards both and one condition variable tells of their changes, so
 * `Finish` can wait for either. Waiters of a future run behind the same guard against exceptions
 * as posted work.
 */
#include "engine/Future.h"

#include <atomic>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>

#include "engine/Background.h"
#include "engine/Log.h"

namespace {
std::mutex postedMutex;
// Never destroyed: what is left when the program ends may hold promises, and those post when they
// go.
auto& posted = *new std::vector<std::function<void()>>;
std::atomic<std::thread::id> mainThread;
int jobsUnderWay = 0;  // guarded by `postedMutex`
auto& changed = *new std::condition_variable;

void RunGuarded(const std::function<void()>& work) {
  try {
    work();
  } catch (const std::exception& e) {
    LogError("a callback on the main thread failed: {}", e.what());
  }
}
}  // namespace

void MainThread::Claim() {
  mainThread = std::this_thread::get_id();
}

bool MainThread::IsCurrent() {
  return mainThread.load() == std::this_thread::get_id();
}

void MainThread::Post(std::function<void()> work) {
  {
    std::scoped_lock lock(postedMutex);
    posted.push_back(std::move(work));
  }
  changed.notify_all();
}

void MainThread::Wait() {
  std::unique_lock lock(postedMutex);
  changed.wait(lock, [] { return !posted.empty(); });
}

void MainThread::Run() {
  if (mainThread.load() == std::thread::id()) Claim();
  std::vector<std::function<void()>> work;
  {
    std::scoped_lock lock(postedMutex);
    // Taken out in one go, so the functions run without the lock and may post again; what they
    // post waits for the next `Run`.
    work.swap(posted);
  }
  for (const auto& each : work) RunGuarded(each);
}

void Background::JobBegins() {
  std::scoped_lock lock(postedMutex);
  ++jobsUnderWay;
}

void Background::JobEnds() {
  std::scoped_lock lock(postedMutex);
  --jobsUnderWay;
  changed.notify_all();
}

void Background::Finish() {
  while (true) {
    {
      std::unique_lock lock(postedMutex);
      changed.wait(lock, [] { return jobsUnderWay == 0 || !posted.empty(); });
      // Jobs post their results before they end, so an empty queue here means that no result is
      // still on its way.
      if (posted.empty()) return;
    }
    MainThread::Run();
  }
}

void detail::FutureState::End(Outcome how, std::string why) {
  // Set before the waiters run: a `Then` called from one of them sees the end and calls back at
  // once.
  outcome = how;
  error = std::move(why);
  for (const auto& waiter : std::exchange(waiters, {})) RunGuarded(waiter);
}
