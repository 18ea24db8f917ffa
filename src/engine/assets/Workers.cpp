/*
 * Runs queued jobs on a fixed set of threads: `Add` queues one and wakes a thread, `Work` takes
 * them in order, and `End` drops what still waits and joins the threads.
 */
#include "engine/assets/Workers.h"

#include <SDL_thread.h>

#include "engine/Background.h"

Workers::Workers(int threads) {
  for (int i = 0; i < threads; ++i) {
    _threads.emplace_back([this] {
      Work();
      SDL_TLSCleanup();  // its picture decoder keeps an error text for each thread
    });
  }
}

void Workers::End() {
  std::deque<std::function<void()>> cancelled;
  {
    std::scoped_lock lock(_mutex);
    _ending = true;
    cancelled.swap(_jobs);
  }
  // Outside the lock, because destroying a job may run code that calls `Add`, which takes the same
  // mutex.
  for (; !cancelled.empty(); Background::JobEnds()) cancelled.pop_front();
  _changed.notify_all();
  for (std::thread& each : std::exchange(_threads, {})) each.join();
}

void Workers::Add(std::function<void()> job) {
  {
    std::scoped_lock lock(_mutex);
    if (_ending) return;
    Background::JobBegins();
    _jobs.push_back(std::move(job));
  }
  _changed.notify_one();
}

void Workers::Work() {
  while (true) {
    std::function<void()> job;
    {
      std::unique_lock lock(_mutex);
      _changed.wait(lock, [this] { return _ending || !_jobs.empty(); });
      if (_ending) return;
      job = std::move(_jobs.front());
      _jobs.pop_front();
    }
    // What the job holds is released before it counts as ended.
    std::exchange(job, nullptr)();
    Background::JobEnds();
  }
}
