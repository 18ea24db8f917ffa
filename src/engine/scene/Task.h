#pragma once

#include <coroutine>
#include <functional>
#include <memory>
#include <utility>

#include "engine/Future.h"
#include "engine/Math.h"
#include "engine/scene/Ref.h"

class Component;
class TaskRun;

/// What a task waits for. It lives in the task's frame while that waits, so waiting costs no
/// memory.
class Wait {
 public:
  virtual ~Wait() = default;
  /// Asked once a frame, after all `EachFrame`s.
  virtual bool Over() = 0;
  /// Asked after drawing instead.
  virtual bool AtEndOfFrame() const { return false; }
};

/// A function that goes on over many frames: a member coroutine of a component that returns `Task`
/// and says `co_await NextFrame()`, `co_await Pause(0.3)`, `co_await Until(...)`, or awaits another
/// task, a handle, a tween or a future. Arguments are taken by value; hold `Ref`s across a wait.
/// A free function can be one, too: its component is then its first argument.
///
/// It ends when its component dies, whoever runs it; whatever waits for it goes on however it
/// ended. What it throws is logged and ends it alone.
class [[nodiscard]] Task {
 public:
  class promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  Task(Task&& other) noexcept : _handle(std::exchange(other._handle, nullptr)) {}
  Task& operator=(Task&& other) noexcept {
    std::swap(_handle, other._handle);
    return *this;
  }
  ~Task() {
    if (_handle) _handle.destroy();
  }

 private:
  friend class TaskRun;
  explicit Task(Handle handle) : _handle(handle) {}

  Handle _handle;
};

/// A task that was started. Copies are cheap; an empty one has ended.
class TaskHandle {
 public:
  TaskHandle() = default;
  explicit TaskHandle(std::shared_ptr<TaskRun> run) : _run(std::move(run)) {}
  bool Running() const;
  bool Ended() const { return !Running(); }
  /// Ends it with all it waits for. The step under way, if it stops itself, is finished.
  void Stop();

 private:
  std::shared_ptr<TaskRun> _run;
};

/// One started task: the chain of coroutines from the one that was started to the one that waits.
class TaskRun {
 public:
  TaskRun(Component& runner, Task task) : _task(std::move(task)), _runner(runner) {}

  void Start();
  /// Goes on if the wait is over. `endOfFrame` says which of the two moments this is.
  void Step(bool endOfFrame);
  void Stop();
  bool Ended() const { return _ended; }

 private:
  friend class Task::promise_type;

  void Resume();
  void DropDeadOwners();

  Task _task;
  Ref<Component> _runner;
  Task::Handle _current;
  Wait* _wait = nullptr;
  bool _running = false;
  bool _ended = false;
};

class Task::promise_type {
 public:
  template <class... Args>
  explicit promise_type(Component& owner, Args&&...) : _owner(owner) {}

  Task get_return_object() { return Task(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  auto final_suspend() noexcept {
    struct Back {
      bool await_ready() noexcept { return false; }
      std::coroutine_handle<> await_suspend(Handle ended) noexcept {
        return ended.promise().ReturnToCaller();
      }
      void await_resume() noexcept {}
    };
    return Back{};
  }
  void return_void() {}
  void unhandled_exception();

  /// Another task runs as a part of this one.
  auto await_transform(Task task) {
    struct Nested {
      Task task;
      promise_type& caller;
      bool await_ready() { return false; }
      std::coroutine_handle<> await_suspend(Handle) { return caller.Enter(task._handle); }
      void await_resume() {}
    };
    return Nested{std::move(task), *this};
  }

  template <class W>
  requires std::is_base_of_v<Wait, std::remove_cvref_t<W>>
  auto await_transform(W&& wait) {
    struct Waiting {
      std::remove_cvref_t<W> wait;
      promise_type& caller;
      bool await_ready() { return !caller.RunEnded() && wait.Over(); }
      void await_suspend(Handle) { caller.WaitFor(wait); }
      void await_resume() {}
    };
    return Waiting{std::forward<W>(wait), *this};
  }

  template <class T>
  auto await_transform(Future<T> future) {
    struct Waiting : Wait {
      Waiting(Future<T> future, promise_type& caller) : future(std::move(future)), caller(caller) {}
      Future<T> future;
      promise_type& caller;
      bool Over() override { return future.Ended(); }
      bool await_ready() { return !caller.RunEnded() && Over(); }
      void await_suspend(Handle) { caller.WaitFor(*this); }
      Future<T> await_resume() { return future; }
    };
    return Waiting(std::move(future), *this);
  }

  auto await_transform(TaskHandle handle) {
    struct TaskWait : Wait {
      explicit TaskWait(TaskHandle handle) : handle(std::move(handle)) {}
      TaskHandle handle;
      bool Over() override { return !handle.Running(); }
    };
    return await_transform(TaskWait(std::move(handle)));
  }

 private:
  friend class TaskRun;

  bool RunEnded() const { return _run->_ended; }
  void WaitFor(Wait& wait) { _run->_wait = &wait; }
  std::coroutine_handle<> Enter(Handle task);
  std::coroutine_handle<> ReturnToCaller();

  Ref<Component> _owner;
  TaskRun* _run = nullptr;
  Handle _caller;
};

/// Goes on in the next frame.
class NextFrame : public Wait {
 public:
  NextFrame();
  bool Over() override;

 private:
  uint64_t _frame;
};

/// Goes on after this frame is drawn.
class EndOfFrame : public Wait {
 public:
  bool Over() override { return std::exchange(_asked, true); }
  bool AtEndOfFrame() const override { return true; }

 private:
  bool _asked = false;
};

/// Goes on after some time: the game's own, which stands still while that is stopped, or real time.
/// At least a frame passes.
class Pause : public Wait {
 public:
  enum class Clock { Game, Real };
  explicit Pause(Seconds length, Clock clock = Clock::Game);
  bool Over() override;

 private:
  Seconds _end;
  uint64_t _frame;
  Clock _clock;
};

/// Goes on when a condition holds; tested at once and then each frame.
class Until : public Wait {
 public:
  explicit Until(std::function<bool()> condition) : _condition(std::move(condition)) {}
  bool Over() override { return _condition(); }

 private:
  std::function<bool()> _condition;
};
