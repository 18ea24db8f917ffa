#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

/// Work for the main thread, from anywhere. Posted functions run in order at the start of the next
/// frame; the frame loop calls `Run`.
namespace MainThread {
void Post(std::function<void()> work);
void Run();
/// For a program without frames: sleeps until there is something to run.
void Wait();
bool IsCurrent();
/// The calling thread becomes the main one. Otherwise that of the first `Run` does.
void Claim();
}  // namespace MainThread

enum class Outcome { Pending, Done, Failed, Cancelled };

namespace detail {
/// What a promise and its futures share. But for `told`, only the main thread touches it: results
/// from elsewhere are posted there first.
struct FutureState {
  /// The promise has said how it ended, which may still be on its way to the main thread.
  std::atomic<bool> told = false;
  Outcome outcome = Outcome::Pending;
  std::string error;
  std::vector<std::function<void()>> waiters;

  void End(Outcome how, std::string why = {});
};
template <class T>
struct FutureValue : FutureState {
  std::optional<T> value;
};
template <>
struct FutureValue<void> : FutureState {};
}  // namespace detail

/// The result of an operation that ends later. Tasks `co_await` it and go on however it ended;
/// others ask for a call with `Then`. Belongs to the main thread.
template <class T>
class Future {
 public:
  Future() = default;
  explicit Future(std::shared_ptr<detail::FutureValue<T>> state) : _state(std::move(state)) {}

  explicit operator bool() const { return _state != nullptr; }
  Outcome Status() const { return _state ? _state->outcome : Outcome::Cancelled; }
  bool Ended() const { return Status() != Outcome::Pending; }
  bool Succeeded() const { return Status() == Outcome::Done; }
  const std::string& Error() const { return _state->error; }
  /// Only after success.
  decltype(auto) Value() const { return *_state->value; }

  /// Calls back on the main thread: within this call when the operation has ended already.
  void Then(std::function<void(const Future&)> callback) const {
    if (Ended()) return callback(*this);
    _state->waiters.push_back([copy = *this, callback = std::move(callback)] { callback(copy); });
  }

 private:
  std::shared_ptr<detail::FutureValue<T>> _state;
};

/// The other end of a `Future`: whoever does the work completes, fails or cancels it, once, from
/// any thread. Later calls are ignored; a promise dropped without a word cancels.
template <class T>
class Promise {
 public:
  Promise() : _state(std::make_shared<detail::FutureValue<T>>()) {}
  Promise(Promise&&) noexcept = default;
  Promise& operator=(Promise&& other) noexcept {
    std::swap(_state, other._state);
    return *this;
  }
  ~Promise() {
    if (_state) Cancel();
  }

  Future<T> GetFuture() const { return Future<T>(_state); }

  template <class... V>
  void Complete(V&&... value) {
    if (_state->told.exchange(true)) return;
    OnMain([state = _state, ... value = std::forward<V>(value)]() mutable {
      if constexpr (sizeof...(V) > 0) state->value.emplace(std::move(value)...);
      state->End(Outcome::Done);
    });
  }
  void Fail(std::string why) {
    if (_state->told.exchange(true)) return;
    OnMain([state = _state, why = std::move(why)] { state->End(Outcome::Failed, why); });
  }
  void Cancel() {
    if (_state->told.exchange(true)) return;
    OnMain([state = _state] { state->End(Outcome::Cancelled); });
  }

 private:
  template <class F>
  static void OnMain(F work) {
    if (MainThread::IsCurrent()) return work();
    // std::function wants copies, a result may only be movable.
    MainThread::Post([shared = std::make_shared<F>(std::move(work))] { (*shared)(); });
  }

  std::shared_ptr<detail::FutureValue<T>> _state;
};
