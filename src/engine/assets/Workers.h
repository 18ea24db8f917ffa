#pragma once

#include <condition_variable>
#include <deque>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <type_traits>
#include <vector>

#include "engine/Future.h"

/// A few threads for work that would hold up a frame.
class Workers {
 public:
  explicit Workers(int threads);
  ~Workers() { End(); }
  Workers(const Workers&) = delete;

  /// Waits for the jobs under way and cancels the others, and all that come later. The owner calls
  /// this: a job may lead back to its workers and keep them.
  void End();

  /// The job's result; what it throws makes it fail.
  template <class Job>
  auto Run(Job job) -> Future<std::invoke_result_t<Job>> {
    using Result = std::invoke_result_t<Job>;
    auto promise = std::make_shared<Promise<Result>>();
    auto future = promise->GetFuture();
    Add([promise, job = std::move(job)]() mutable {
      try {
        if constexpr (std::is_void_v<Result>) {
          job();
          promise->Complete();
        } else {
          promise->Complete(job());
        }
      } catch (const std::exception& e) {
        promise->Fail(e.what());
      }
    });
    return future;
  }

  int Threads() const { return int(_threads.size()); }

 private:
  void Add(std::function<void()> job);
  void Work();

  std::mutex _mutex;
  std::condition_variable _changed;
  std::deque<std::function<void()>> _jobs;
  bool _ending = false;
  std::vector<std::thread> _threads;
};
